/*
 * Declares the callback shapes, constants and structures shared with the native library. Callbacks
 * are cdecl and structures sequential, so argument types, field order and field widths are part of
 * the binary contract.
 */
using System.Runtime.InteropServices;

namespace Morvek.NativeCore;

unsafe partial class DLLAPI
{
    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate int SigHandleHook(int code);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate int RequireDiskSpaceHook(int usage, int size, nint context);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate void UnzipBegin_Callback(nint context);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate void UnzipProgress_Callback(nint path, int size, nint context);

    [UnmanagedFunctionPointer(CallingConvention.Cdecl)]
    public delegate void UnzipEnd_Callback(nint context);

    /// <summary>Categories of crt_setlocale, and the most bytes of one character.</summary>
    public static class CRT
    {
        /// <summary>
        /// These numbers are passed to native code by value and follow the Windows C runtime, so
        /// they cannot be renumbered.
        /// </summary>
        public const int LC_ALL = 0, LC_COLLATE = 1, LC_CTYPE = 2, LC_MONETARY = 3, LC_NUMERIC = 4, LC_TIME = 5;
        public const int LC_MIN = 0, LC_MAX = 5;
        public const int MB_LEN_MAX = 5;
    }

    /// <summary>
    /// With 8-byte pointers, context lies at offset 64: five pointers take 40 bytes, five ints 20,
    /// and 4 bytes of padding follow.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct UnzipArgs
    {
        /// <summary>Zero-terminated names one after the other, closed by one more zero; null for none.</summary>
        public nint src_dirs, exclude_dirs;
        public nint on_begin, on_progress, on_end;
        public int scanonly, use_sub_unzip_path;
        public int out_totalsize, out_totalwrote, out_filenum;
        public nint context;
    }

    /// <summary>
    /// With long aligned to 8 bytes, st_rdev lies at 16, st_size at 24, and the whole takes 56
    /// bytes.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    public struct __stat
    {
        public uint st_dev;
        public ushort st_ino, st_mode;
        public short st_nlink, st_uid, st_gid;
        public uint st_rdev;
        public long st_size, st_atime, st_mtime, st_ctime;
    }
}
