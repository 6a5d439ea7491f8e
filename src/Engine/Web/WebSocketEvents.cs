using System;

namespace Engine;

public enum WebSocketState { Connecting = 0, Open = 1, Closing = 2, Closed = 3 }

public sealed class WebSocketMessage(byte[] data, bool isBinary) : EventArgs
{
    public byte[] data { get; } = data;
    public bool isBinary { get; } = isBinary;
}

public sealed class WebSocketError(string message, Exception? exception) : EventArgs
{
    public string message { get; } = message;
    public Exception? exception { get; } = exception;
}

public sealed class WebSocketClose(int code, string reason) : EventArgs
{
    /// <summary>As the server gave it; 1006 when the connection was lost.</summary>
    public int code { get; } = code;
    public string reason { get; } = reason;
}
