using System;
using System.Runtime.InteropServices;
using System.Threading;
using Morvek.Base;

namespace Morvek.Pylonix;

/// <summary>The wishes of one job for disk space. The native library asks before it writes, on the worker's thread.</summary>
sealed class DiskSpaceRequest
{
    /// <summary>By this number the native library tells these wishes from others.</summary>
    internal const int Usage = 12;
    const int MostQuestions = 10, Reserve = 10;
    const uint AbortRetryIgnore = 2, Abort = 3, Ignore = 5;

    internal static Func<string, long> GetDiskFreeSpace = static _ => long.MaxValue;
    internal static Func<string, string, uint, uint>? ShowMessageBox;
    static readonly Lock _MessageBoxLocker = new();

    int _questions;

    internal bool isAborted { get; private set; }

    /// <summary>What the native library calls: 1 lets it write.</summary>
    internal static int Answer(int size, nint context) => GCHandle.FromIntPtr(context).Target is DiskSpaceRequest request && request.IsGranted(size) ? 1 : 0;

    /// <summary>The first wish is granted without a look. A lack makes the main thread delete copies, and asks the player.</summary>
    internal bool IsGranted(int size)
    {
        if (_questions == 0) return ++_questions > 0;
        long required = (long)size + Reserve;
        if (GetDiskFreeSpace("") >= required) return true;
        if (_questions >= MostQuestions)
        {
            isAborted = true;
            ULogFile.Shared.instance.Log("ABM: Not enough disk space, abort.");
            return false;
        }
        lock (_MessageBoxLocker) Ask(required);
        return GetDiskFreeSpace("") >= required;
    }

    void Ask(long required)
    {
        long free = GetDiskFreeSpace("");
        if (free >= required) return;
        _questions++;
        ULogFile.Shared.instance.Log("ABM: Not enough disk space. retry...\nDiskFreeSpace : {0}", StringUtils.FormatMemorySize(free));
        Volatile.Write(ref BundleFileCache.ensureSpaceRequired, 1);
        string text = $"Not enough disk space!\nRequire: {StringUtils.FormatMemorySize(required)}\nFree: {StringUtils.FormatMemorySize(free)}";
        isAborted |= ShowMessageBox?.Invoke("Error", text, AbortRetryIgnore) is Abort or Ignore;
    }
}
