using System;

namespace Morvek.Modules.Downloader;

/// <summary>
/// Tells a line that is only slow from a server that hangs: a transfer may take as long as it wants, while some of it still moves. Single bytes now and then
/// do not count, or a server could hold the game for ever.
/// </summary>
public struct TransferWatch(long limitMS)
{
    /// <summary>What the slowest line moves within the limit.</summary>
    const ulong LeastBytes = 4096;

    ulong _bytes;
    long _lastMove = Environment.TickCount64;

    /// <summary>To be asked again and again, with the bytes that were transferred so far.</summary>
    public bool HasStopped(ulong bytes)
    {
        if (bytes < _bytes || bytes - _bytes >= LeastBytes) (_bytes, _lastMove) = (bytes, Environment.TickCount64);
        return Environment.TickCount64 - _lastMove > limitMS;
    }
}
