using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Network;

/// <summary>
/// The client of the game server: sends messages, and hands received ones to their handlers, once per frame and only as many as the frame has time for. The
/// game steps it. Main thread.
/// </summary>
public sealed partial class Networker : Singleton<Networker>
{
    public const int DefaultPort = 20000, CheckSumSize = 1;

    readonly SocketClient m_net = new();
    readonly NetPacker m_packer = new();
    readonly Dictionary<MessageBaseType, List<NetMessageHandler>> m_handlers = [];
    string m_ip = "";
    int m_port = DefaultPort;

    /// <summary>Asked for messages that nobody registered for.</summary>
    public NetMessageDefaultHandler? defaultHandler { get; set; }
    /// <summary>Told before the line is closed; gets whether its address is forgotten.</summary>
    public BetterEvent<bool> onBeginDisconnect;

    public bool isConnected => m_net.connected;
    public SocketClient.Status status => m_net.status;
    public string ip => m_ip;
    public int port => m_port;
    public bool hasConnectionInfo => m_ip.Length > 0 && m_port > 0;
    public nint socketHandle => m_net.handle;
    public bool hasStateCallBack => m_net.onStatusChanged != null;

    public event NetStatusChanged? onStateChanged
    {
        add => m_net.onStatusChanged += value;
        remove => m_net.onStatusChanged -= value;
    }

    /// <inheritdoc cref="SocketClient.onNetMsgPackRecvCallback"/>
    public event NetMsgPackRecvCallback? onNetMsgPackRecvCallback
    {
        add => m_net.onNetMsgPackRecvCallback += value;
        remove => m_net.onNetMsgPackRecvCallback -= value;
    }

    /// <summary>For the next connect; false without a host.</summary>
    public bool SetIPAddress(string? ip, int port)
    {
        if (string.IsNullOrEmpty(ip)) return false;
        (m_ip, m_port) = (ip, port);
        ULogFile.Shared.instance.Log("[Networker] SetIPAddress( '{0}', {1} ), connected = {2}", ip, port, isConnected);
        return true;
    }

    /// <summary>Begins to connect, in place of the line that there was; false without an address. How it went shows in <see cref="status"/>.</summary>
    public bool AsyncConnect(int timeoutInMS)
    {
        ResetReceiving();
        m_packer.Clear();
        bool result = hasConnectionInfo;
        if (result) m_net.AsyncConnect(m_ip, m_port, timeoutInMS);
        ULogFile.Shared.instance.Log("[Networker] AsyncConnect( '{0}', {1}, timeout: {2} ) -> {3}", m_ip, m_port, timeoutInMS, result);
        return result;
    }

    /// <param name="notify">The listeners of the status hear of it.</param>
    /// <param name="clearConnectionInfo">Forgets the address: nobody comes back to it.</param>
    public void Disconnect(bool notify, bool clearConnectionInfo)
    {
        onBeginDisconnect.Invoke(clearConnectionInfo);
        m_net.Close(notify);
        m_net.Tick();
        ResetReceiving();
        m_packer.Clear();
        if (clearConnectionInfo) (m_ip, m_port) = ("", 0);
    }

    /// <summary>Handlers are called in the order in which they came.</summary>
    public void Register(MessageBaseType id, NetMessageHandler handler)
    {
        if (!m_handlers.TryGetValue(id, out List<NetMessageHandler>? handlers)) m_handlers[id] = handlers = [];
        handlers.Add(handler);
    }

    public void UnRegister(MessageBaseType id, NetMessageHandler handler)
    {
        if (!m_handlers.TryGetValue(id, out List<NetMessageHandler>? handlers)) return;
        handlers.Remove(handler);
        if (handlers.Count == 0) m_handlers.Remove(id);
    }

    /// <summary>What masks the messages that are sent from now on; none or an empty one leaves them plain.</summary>
    public void SetSignedKey(byte[]? key)
    {
        m_packer.Clear();
        m_packer.SetKey(key);
    }

    public void SetSignedKey(List<sbyte>? key) => SetSignedKey(ToBytes(key));

    /// <summary>A key that differs from the one in use is reported.</summary>
    public void CheckSignedKey(List<sbyte>? key) => UDebug.Ensure(m_packer.GetSessionKey().AsSpan().SequenceEqual(ToBytes(key)), "[Networker] decode key is mismatch.");

    /// <summary>What unmasks the messages that arrive from now on; none or an empty one changes nothing.</summary>
    public void SetDecodeKey(byte[]? key) => m_packer.SetDecodeKey(key);

    /// <summary>An entry of the log that can be found by its title.</summary>
    public static void PrintNetworkError(string desc, BaseMessage? msg)
    {
        using var title = ULogFile.Title("NetworkError", ColorIndex.Red, null, desc, null, msg?.GetType().Name ?? "", vital: true);
        ULogFile.Shared.instance.LogError("");
    }

    protected override void OnInitialize()
    {
        NetProtoBridge.MessageFactory_Initialize();
        LuaNetProto.Glue.Networker.SendBytes ??= static (bytes, length, encrypt) => valid && sharedInstance!.SendBytes(bytes, length, encrypt, 0);
    }

    protected override void OnUninitialize()
    {
        m_net.onStatusChanged = null;
        postMessageHook.Reset();
        m_handlers.Clear();
        m_net.Close(notify: false);
        ResetReceiving();
        m_binaryWriter.Close();
        m_binaryReader.Close();
    }

    static byte[] ToBytes(List<sbyte>? key) => key == null ? [] : [.. key.ConvertAll(static value => (byte)value)];
}
