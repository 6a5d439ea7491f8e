using System.Runtime.InteropServices;
using System.Threading;
using Morvek.Base;

namespace Morvek.Pylonix;

/// <summary>Handles the requests of one job for disk space. The native library asks before it writes, on any thread.</summary>
sealed class DecompressorContext
{
    internal enum State { Normal, Abort }

    const int MostRequests = 10, Reserve = 10;
    /// <summary>How long to wait for the main thread to delete copies.</summary>
    const int WaitForCopiesMS = 2000;
    const uint AbortRetryIgnore = 2, Abort = 3, Ignore = 5;

    /// <summary>One question to the player at a time.</summary>
    static readonly Lock s_messageBoxLocker = new();
    static int s_idGen;

    readonly int _id = GenId();
    /// <summary>The number of requests so far.</summary>
    int _index;

    /// <summary>Once aborted, a job tries no more.</summary>
    internal State state { get; private set; }

    internal static int GenId() => Interlocked.Increment(ref s_idGen);

    /// <summary>1 lets the library write.</summary>
    internal static int NativeRequireDiskSpace(int size, nint context) =>
        context != 0 && GCHandle.FromIntPtr(context).Target is DecompressorContext job && job.RequireDiskSpace(size) ? 1 : 0;

    /// <summary>Grants the first request unchecked. When space is short, the main thread deletes copies; if that is not enough, the player is asked.</summary>
    internal bool RequireDiskSpace(long size)
    {
        if (_index < 1) return ++_index > 0;
        long required = size + Reserve;
        if (Glue.GetDiskFreeSpace("") >= required) return true;
        if (_index >= MostRequests)
        {
            state = State.Abort;
            ULogFile.Shared.instance.Log("ABM: Not enough disk space, abort.");
            return false;
        }
        lock (s_messageBoxLocker) Ask(required);
        return Glue.GetDiskFreeSpace("") >= required;
    }

    /// <summary>Lets the main thread delete copies, or asks the player. Another job may have made room meanwhile, so the space is checked first.</summary>
    void Ask(long required)
    {
        long free = Glue.GetDiskFreeSpace("");
        if (free >= required) return;
        string left = free > 0 ? StringUtils.FormatMemorySize(free) : "--";
        ULogFile.Shared.instance.Log("ABM: Not enough disk space. retry...\nDiskFreeSpace[{0}] : {1}", _id, left);
        _index++;
        AssetBundleCache.BundleFileCache.ensureSpaceRequired = true;
        SpinWait.SpinUntil(static () => !AssetBundleCache.BundleFileCache.ensureSpaceRequired, WaitForCopiesMS);
        if (Glue.GetDiskFreeSpace("") >= required) return;
        string text = $"Not enough disk space!\nRequire: {StringUtils.FormatMemorySize(required)}\nFree: {left}";
        if (Glue.MessageBox.Show("Error", text, AbortRetryIgnore) is Abort or Ignore) state = State.Abort;
    }
}
