using System;
using System.Text;

namespace Engine;

/// <summary>Takes the answer of a web request. The calls of the transfer come one after the other, from any thread.</summary>
public abstract class DownloadHandler : IDisposable
{
    long _reported = -1;

    /// <summary>The body so far; empty for handlers that keep none.</summary>
    public virtual byte[] data => [];

    /// <summary>The body as text, in the encoding that the server named or UTF-8.</summary>
    public string text => Encoding.GetString(data);

    internal Encoding Encoding { private get; set; } = Encoding.UTF8;

    /// <summary>Most bytes that are taken when the request names no limit.</summary>
    internal virtual long UsualLimit => long.MaxValue;

    /// <summary>Bytes taken so far.</summary>
    internal long Count { get; private protected set; }

    /// <summary>The count that a caller saw last, -1 when none asked.</summary>
    private protected long Reported => _reported;

    internal long Report() => _reported = Count;

    /// <param name="isSuccess">False for the body of an error.</param>
    /// <param name="length">-1 when the server does not say.</param>
    internal virtual void Begin(bool isSuccess, long length) { }

    internal abstract void Receive(ReadOnlySpan<byte> part);

    /// <summary>The whole body has arrived.</summary>
    internal virtual void End() { }

    /// <summary>The transfer is over, whole or not.</summary>
    internal virtual void Close() { }

    public virtual void Dispose() => GC.SuppressFinalize(this);
}
