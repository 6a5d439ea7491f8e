using System;
using System.Runtime.CompilerServices;
using System.Threading;
using Engine;
using Morvek.Base;

namespace Network;

public delegate void NetStatusChanged(SocketClient.Status status);

/// <summary>
/// Sends frames to the game server and receives its frames, over one connection at a time: plain TCP or a web socket. Other threads change its status;
/// reactions and listeners run in <see cref="Tick"/>. Main thread.
/// </summary>
public sealed class SocketClient
{
    public enum Status { None = 0, Connecting = 1, Connected = 2, Disconnected = 3, ConnectingTimeout = 4 }
    public enum DisconnectType { Exception = 0, Disconnect = 1 }

    internal const string LogPrefix = "[Socket] ";
    const int DefaultConnectingTimeoutMS = 10000, BufferCheckInterval = 900;

    static int s_socketIdGen;

    readonly Lock _socketLock = new();
    volatile Connection? _socket;
    int _status;
    /// <summary>The status that the listeners were told last.</summary>
    Status _lastStatus;
    long _connectStartTimeMS;
    int _connectTimeoutMS, _ringBufferCheckInterval;
    NetMsgPackRecvCallback? _onNetMsgPackRecvCallback;

    public NetStatusChanged? onStatusChanged;

    /// <summary>Raised for every frame, on the thread that receives.</summary>
    public event NetMsgPackRecvCallback? onNetMsgPackRecvCallback
    {
        add => SetListeners(_onNetMsgPackRecvCallback + value);
        remove => SetListeners(_onNetMsgPackRecvCallback - value);
    }

    public Status status => (Status)Volatile.Read(ref _status);
    public bool connected => status == Status.Connected && _socket is { IsConnected: true };
    public nint handle => _socket?.Handle ?? 0;
    public long totalRecvBytes => received?.Total ?? 0;
    /// <summary>
    /// Kept when the connection breaks, until it is closed here: the last frames can arrive together with the server's end of the connection.
    /// </summary>
    internal ReceivedFrames? received { get; private set; }

    /// <summary>Closes the current connection and begins a new one. The result shows in <see cref="status"/>.</summary>
    /// <param name="host">With "ws://" or "wss://" it is a web socket.</param>
    public void AsyncConnect(string host, int port, int timeoutInMS)
    {
        Leave();
        ULogFile.Shared.instance.Log(LogPrefix + "AsyncConnect: {0}, {1}", host, port);
        _connectTimeoutMS = timeoutInMS < 1 ? DefaultConnectingTimeoutMS : timeoutInMS;
        _connectStartTimeMS = Utils.GetSystemTicksMS64();
        // The listeners are told the result, also when it comes before the next tick.
        _lastStatus = Status.None;
        bool isWeb = host.StartsWith("ws://", StringComparison.Ordinal) || host.StartsWith("wss://", StringComparison.Ordinal);
        Connection line = isWeb ? new WebConnection(this, $"{host}:{port}") : new TcpConnection(this, host, port, Interlocked.Increment(ref s_socketIdGen));
        received = line.Received;
        received.Arrived = _onNetMsgPackRecvCallback;
        lock (_socketLock)
        {
            _socket = line;
            SetStatus(Status.Connecting);
        }
        if (isWeb || Application.internetReachability != NetworkReachability.NotReachable) line.Open();
        else ReportLoss(line, DisconnectType.Disconnect, "there is no network", nameof(AsyncConnect));
    }

    /// <summary>False without a connection.</summary>
    public bool Write(byte[] data, int length, int delayInMS)
    {
        if (!connected) return false;
        _socket!.Send(data, length, delayInMS);
        return true;
    }

    /// <param name="notify">The listeners are told, at the next step.</param>
    public void Close(bool notify)
    {
        Leave();
        if (!notify) _lastStatus = status;
    }

    /// <summary>Once a frame.</summary>
    public void Tick()
    {
        if (status == Status.Connecting && Utils.GetSystemTicksMS64() - _connectStartTimeMS > _connectTimeoutMS) SetStatus(Status.ConnectingTimeout);
        Status now = status;
        if (now != _lastStatus)
        {
            _lastStatus = now;
            if (now is Status.Disconnected or Status.ConnectingTimeout) CloseLine(now == Status.ConnectingTimeout);
            foreach (NetStatusChanged listener in Delegate.EnumerateInvocationList(onStatusChanged))
                Utils.PCall(static call => call.listener(call.now), (listener, now));
        }
        if (--_ringBufferCheckInterval < 0)
        {
            _ringBufferCheckInterval = BufferCheckInterval;
            received?.Trim();
        }
        _socket?.Tick();
    }

    /// <summary>Any thread. Reports of former connections are ignored.</summary>
    internal void Report(Connection line, Status news)
    {
        lock (_socketLock)
        {
            if (line == _socket) SetStatus(news);
        }
    }

    /// <inheritdoc cref="Report"/>
    internal void ReportLoss(
        Connection line, DisconnectType type, string message, string where, [CallerFilePath] string file = "", [CallerLineNumber] int number = 0)
    {
        if (line != _socket) return;
        string text = $"{LogPrefix}OnDisconnected: {type}, {message}\n{where}, {System.IO.Path.GetFileName(file)}:({number})";
        if (type == DisconnectType.Exception) ULogFile.Shared.instance.LogError(text);
        else ULogFile.Shared.instance.Log(text);
        Report(line, Status.Disconnected);
    }

    void Leave()
    {
        CloseLine(timeout: false);
        if (received?.Describe() is { Length: > 0 } left) ULogFile.Shared.instance.Log(left);
        received = null;
    }

    void CloseLine(bool timeout)
    {
        Connection? line;
        lock (_socketLock)
        {
            line = _socket;
            _socket = null;
            if (line == null) return;
            SetStatus(timeout ? Status.ConnectingTimeout : Status.Disconnected);
        }
        line.Close();
    }

    void SetStatus(Status value)
    {
        Status before = (Status)Interlocked.Exchange(ref _status, (int)value);
        if (before != value) ULogFile.Shared.instance.Log(LogPrefix + "Status Changed: {0} -> {1}\n", before, value);
    }

    void SetListeners(NetMsgPackRecvCallback? listeners)
    {
        _onNetMsgPackRecvCallback = listeners;
        received?.Arrived = listeners;
    }
}
