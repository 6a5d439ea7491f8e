using System.Runtime.InteropServices;

namespace NativeCore;

/// <summary>What the decoder tells of a file: the form of its container and where it begins.</summary>
[StructLayout(LayoutKind.Sequential)]
struct BundleInfo
{
    internal int Format, Offset;
}
