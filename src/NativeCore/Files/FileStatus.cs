using System.Runtime.InteropServices;

namespace NativeCore;

/// <summary>What callers learn of a file; times are seconds since 1970.</summary>
[StructLayout(LayoutKind.Sequential)]
struct FileStatus
{
    internal uint Device;
    internal ushort Node, Mode;
    internal short Links, User, Group;
    internal uint SpecialDevice;
    internal long Size, AccessTime, WriteTime, ChangeTime;
}
