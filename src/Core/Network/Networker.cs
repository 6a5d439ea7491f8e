using System;
using System.Collections.Generic;
using System.IO;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Network;

/// <summary>
/// The client of the game server: sends messages, and hands received ones to their handlers, once per frame and only as many as the frame has time for. The
/// game steps it. Main thread.
/// </summary>
public sealed class Networker : Singleton<Networker>
{
    public const int DefaultPort = 20000, CheckSumSize = 1;
    const float MaxMsgBlockingTime = 5;
    const int MaxMsgBlockingFrame = 60;
    /// <summary>A game frame that has handled messages for so long leaves the others to the next one, unless they are old.</summary>
    const int BusyFrameMS = 9, OldMessageMS = 1000, LongestSmoothingMS = 500;
    /// <summary>The most messages that are unpacked ahead. The others stay with the connection, which slows the server down.</summary>
    const int MostUnpacked = 4096;

    static readonly byte[] s_emptyBuffer = new byte[1];
    static ID32Generator s_msgInstanceGen;

    readonly SocketClient _net = new();
    readonly NetPacker _packer = new();
    readonly Dictionary<MessageBaseType, List<NetMessageHandler>> _handlers = [];
    readonly FrameWriter _frame = new();
    readonly Queue<MessageData> _recvQueue = [];
    readonly FastestBinaryReader _binaryReader = new(s_emptyBuffer);
    readonly HashSet<MessageBaseType> _tracingMsgIds = [];
    /// <summary>The record ids of messages that were offered before and not handled.</summary>
    readonly HashSet<ID32> _handleRecvMessageRecorder = [];
    /// <summary>Reads the message that is being handled.</summary>
    FastestBinaryReader? _curReader;
    /// <summary>Counts how often the queue was emptied: a message from before does not come back to it.</summary>
    int _queueNumber;
    string _ip = "";
    int _port = DefaultPort;
    /// <summary>Whether the address is one that was set since the last disconnect began.</summary>
    bool _isAddressNew;
    bool _lastConnectedFlag;
    int _skipFrame, _blockingFrame, _totalSmoothTimeMS;
    float _blockingTime, _netDelayTime;

    /// <summary>Called before the connection is closed; gets whether the address is forgotten.</summary>
    public BetterEvent<bool> onBeginDisconnect;
    /// <summary>Called for every attempt to send a message: its number, the message, and whether it was sent.</summary>
    public BetterEvent<ID32, BaseMessage, bool> postMessageHook;
    /// <summary>Called before a message is offered to its handlers: the message, 1 when it was offered before, and its number.</summary>
    public BetterEvent<BaseMessage, int, int> handleMessageHook;
    /// <summary>False drops a message.</summary>
    public Func<BaseMessage, bool>? messageFilter;

    /// <summary>Gets the messages without a registered handler.</summary>
    public NetMessageDefaultHandler? defaultHandler { get; set; }

    public bool isConnected => _net.connected;
    public SocketClient.Status status => _net.status;
    public string ip => _ip;
    public int port => _port;
    public bool hasConnectionInfo => _ip.Length > 0 && _port > 0;
    public nint socketHandle => _net.handle;
    public bool hasStateCallBack => _net.onStatusChanged != null;

    public event NetStatusChanged? onStateChanged
    {
        add => _net.onStatusChanged += value;
        remove => _net.onStatusChanged -= value;
    }

    /// <inheritdoc cref="SocketClient.onNetMsgPackRecvCallback"/>
    public event NetMsgPackRecvCallback? onNetMsgPackRecvCallback
    {
        add => _net.onNetMsgPackRecvCallback += value;
        remove => _net.onNetMsgPackRecvCallback -= value;
    }

    /// <summary>Sets the address for the next connect; false without a host.</summary>
    public bool SetIPAddress(string? ip, int port)
    {
        if (string.IsNullOrEmpty(ip)) return false;
        (_ip, _port, _isAddressNew) = (ip, port, true);
        ULogFile.Shared.instance.Log("[Networker] SetIPAddress( '{0}', {1} ), connected = {2}", ip, port, isConnected);
        return true;
    }

    /// <summary>Begins to connect, and closes the current connection; false without an address. The result shows in <see cref="status"/>.</summary>
    public bool AsyncConnect(int timeoutInMS)
    {
        ResetReceiving();
        _packer.Reset();
        bool result = hasConnectionInfo;
        if (result) _net.AsyncConnect(_ip, _port, timeoutInMS);
        ULogFile.Shared.instance.Log("[Networker] AsyncConnect( '{0}', {1}, timeout: {2} ) -> {3}", _ip, _port, timeoutInMS, result);
        return result;
    }

    /// <param name="notify">Whether the listeners of the status are called.</param>
    /// <param name="clearConnectionInfo">Forgets the address, so that nobody reconnects. One that a listener sets meanwhile stays.</param>
    public void Disconnect(bool notify, bool clearConnectionInfo)
    {
        _isAddressNew = false;
        onBeginDisconnect.Invoke(clearConnectionInfo);
        _net.Close(notify);
        _net.Tick();
        ResetReceiving();
        _packer.Reset();
        if (clearConnectionInfo && !_isAddressNew) (_ip, _port) = ("", 0);
    }

    /// <summary>Handlers are called in the order in which they came.</summary>
    public void Register(MessageBaseType id, NetMessageHandler handler)
    {
        if (!_handlers.TryGetValue(id, out List<NetMessageHandler>? handlers)) _handlers[id] = handlers = [];
        handlers.Add(handler);
    }

    public void UnRegister(MessageBaseType id, NetMessageHandler handler)
    {
        if (_handlers.TryGetValue(id, out List<NetMessageHandler>? handlers) && handlers.Remove(handler) && handlers.Count == 0) _handlers.Remove(id);
    }

    /// <summary>Sets the key that masks messages from now on; none or an empty one leaves them plain.</summary>
    public void SetSignedKey(byte[]? key)
    {
        _packer.Clear();
        _packer.SetKey(key);
    }

    public void SetSignedKey(List<sbyte>? key) => SetSignedKey(ToBytes(key));

    /// <summary>A key that differs from the one in use is reported.</summary>
    public void CheckSignedKey(List<sbyte>? key) =>
        UDebug.Ensure(_packer.GetSessionKey().AsSpan().SequenceEqual(ToBytes(key)), "[Networker] decode key is mismatch.");

    /// <summary>Sets the key that unmasks what this connection receives from now on; none or an empty one changes nothing.</summary>
    public void SetDecodeKey(byte[]? key) => _packer.SetDecodeKey(key);

    /// <summary>Writes an error with a title by which it can be found in the log.</summary>
    public static void PrintNetworkError(string desc, BaseMessage? msg)
    {
        using var title = ULogFile.Title("NetworkError", ColorIndex.Red, null, desc, null, msg?.GetType().Name ?? "", vital: true);
        ULogFile.Shared.instance.LogError("");
    }

    protected override void OnInitialize() => NetProtoBridge.MessageFactory_Initialize();

    protected override void OnUninitialize()
    {
        _net.onStatusChanged = null;
        postMessageHook.Reset();
        _handlers.Clear();
        _net.Close(notify: false);
        ResetReceiving();
        _frame.Close();
        _binaryReader.Close();
    }

    static byte[] ToBytes(List<sbyte>? key) => key == null ? [] : [.. key.ConvertAll(static value => (byte)value)];

    // Messages become frames in one buffer, which the transport copies.

    /// <summary>Delays sent messages by a random time of this range in seconds, to test a slow connection.</summary>
    public bool enableSendDelay { get; set; }
    public Vector2 sendDelayRange { get; set => field = ToRange(value); } = new(2, 4);

    public static ID32 AllocInstanceId() => s_msgInstanceGen.GenerateUUID();

    /// <summary>Where the body begins in a frame.</summary>
    public static int GetSendLoadOffset() => NetPacker.SendHeadSize;

    /// <summary>The sum of the body's bytes, before they are masked.</summary>
    public static byte CheckSum(byte[] message, int length)
    {
        byte sum = 0;
        for (int i = NetPacker.SendHeadSize; i < length; i++) sum += message[i];
        return sum;
    }

    /// <summary>False when the message was not sent: there is no connection, or its body could not be written.</summary>
    /// <param name="instanceId">The number under which listeners hear of this message; a new one by default.</param>
    /// <param name="resetAfterSent">Resets the message afterwards, also when it was not sent.</param>
    public bool SendMessage(BaseMessage? msg, ID32? instanceId = null, int delayInMS = 0, bool resetAfterSent = false)
    {
        if (msg == null || msg.GetId() == MessageBaseType.MSG_Undefined) return false;
        ID32 id = instanceId ?? AllocInstanceId();
        bool isSent = false;
        try
        {
            if (isConnected) isSent = WriteFrame(ref msg, delayInMS);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        postMessageHook.Invoke(id, msg, isSent);
        if (resetAfterSent) msg.DoReset();
        return isSent;
    }

    /// <summary>A message without a body.</summary>
    public bool SendByType(MessageBaseType type, int delayInMS = 0)
    {
        if (type == MessageBaseType.MSG_Undefined || !isConnected) return false;
        _frame.Begin(type);
        return Send(_frame.Finish(0), delayInMS);
    }

    /// <summary>Sends a frame that the caller has built.</summary>
    public bool SendBytes(byte[] bytes, int size, bool encrypt, int delayInMS)
    {
        if (encrypt) _packer.Pack(bytes, size);
        try
        {
            return _net.Write(bytes, size, DelayOf(delayInMS));
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
        finally
        {
            // A copy has gone out. The frame is the caller's, who may send it again.
            if (encrypt) _packer.Pack(bytes, size);
        }
    }

    /// <summary>Writes the message as a frame and sends it. A proxy is replaced by the game's own message.</summary>
    bool WriteFrame(ref BaseMessage msg, int delayInMS)
    {
        FastestBinaryWriter body = _frame.Begin(msg.GetId());
        int length = msg.Serialize(body);
        if (length < 0 && msg is BaseMessageSendData proxy && proxy.GetSharedInstanceToSend() is { } real)
        {
            msg = real;
            length = real.Serialize(body);
        }
        return length >= 0 && Send(_frame.Finish(length), delayInMS);
    }

    bool Send(int length, int delayInMS) => SendBytes(_frame.Buffer, length, encrypt: true, delayInMS);

    int DelayOf(int delayInMS) =>
        enableSendDelay && sendDelayRange.y > 0 ? Math.Max(delayInMS, (int)(Engine.Random.Range(sendDelayRange.x, sendDelayRange.y) * 1000)) : delayInMS;

    static Vector2 ToRange(Vector2 value)
    {
        value = new Vector2(MathF.Max(0, value.x), MathF.Max(0, value.y));
        return value.y < value.x ? new Vector2(value.y, value.x) : value;
    }

    // Received messages wait in a queue. Each frame takes as many as it has time for; one that no handler takes yet holds back the others for a while.

    /// <summary>Handles messages in bursts, a random time of this range in seconds apart, to test a slow connection.</summary>
    public bool enableHandleDelay { get; set; }
    public Vector2 handleDelayRange { get; set => field = ToRange(value); } = new(2, 4);
    /// <summary>Logs received messages: all, or only those that <see cref="SetTracingMsgs"/> names.</summary>
    public bool logMessageEnable { get; set; }

    public bool isRecvQueueEmpty => _recvQueue.Count == 0;
    /// <summary>When the next message arrived; 0 without one.</summary>
    public int curMsgTimeStamp => _recvQueue.TryPeek(out MessageData? next) ? next.timeStamp : 0;
    public int curMsgTimeDelay => curMsgTimeStamp <= 0 ? 0 : Math.Clamp(Now - curMsgTimeStamp, 0, 10000);

    static int Now => (int)Utils.GetSystemTicksMS64();

    /// <summary>Handles no message for so many frames.</summary>
    public void AddSkipFrame(int count) => _skipFrame += count;
    public int GetSkipFrame() => _skipFrame;

    public void ClearSkipFrame()
    {
        if (_skipFrame == 0) return;
        _skipFrame = 0;
        ULogFile.Shared.instance.Log("[Networker] Clear Networker frame skipping.");
    }

    /// <summary>Names of messages, without "MSG_"; false for none, which changes nothing.</summary>
    public bool SetTracingMsgs(string? msgs)
    {
        if (string.IsNullOrEmpty(msgs)) return false;
        _tracingMsgIds.Clear();
        foreach (string name in msgs.Split([',', ' ', ';'], StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            if (NetProtoBridge.MSG_NameToID("MSG_" + name) is not MessageBaseType.MSG_Undefined and var id) _tracingMsgIds.Add(id);
        }
        return true;
    }

    /// <summary>Once a frame. A handler that cannot go on without the next message may call it too.</summary>
    /// <param name="deltaTime">In real seconds. 0 handles all waiting messages, however long it takes.</param>
    public void Update(float deltaTime)
    {
        using var region = new FunctionCallStackScope(0);
        _net.Tick();
        for (int begun = Now; _recvQueue.Count < MostUnpacked && Now - begun < BusyFrameMS && _net.received?.Take() is { } message;)
            _recvQueue.Enqueue(_packer.Unpack(message));
        if (deltaTime > 0 && IsDelayed(deltaTime)) return;
        _lastConnectedFlag = isConnected;
        // Messages that came before the connection broke are still handled.
        if (!_lastConnectedFlag && isRecvQueueEmpty) return;
        if (deltaTime > 0 && _skipFrame > 0)
        {
            _skipFrame--;
            return;
        }
        int start = Now;
        while (_recvQueue.TryPeek(out MessageData? next))
        {
            if (deltaTime > 0 && _lastConnectedFlag && IsForNextFrame(next, start)) return;
            _totalSmoothTimeMS = 0;
            int queue = _queueNumber;
            _recvQueue.Dequeue();
            if (!IsTaken(next, deltaTime > 0 ? deltaTime : 0.5f) && queue == _queueNumber)
            {
                PutBack(next);
                return;
            }
            (_blockingTime, _blockingFrame) = (0, 0);
            _handleRecvMessageRecorder.Remove(next.instanceId);
            Release(next);
            if (_skipFrame > 0) return;
        }
    }

    /// <summary>Drops all waiting messages, and logs which they were.</summary>
    public void ClearRecvQueue()
    {
        DumpRecvQueue();
        _queueNumber++;
        while (_recvQueue.TryDequeue(out MessageData? message)) Release(message);
    }

    public void DumpRecvQueue()
    {
        if (isRecvQueueEmpty) return;
        var text = new StringBuilder($"Dump Message Queue: {_recvQueue.Count}\n");
        foreach (MessageData message in _recvQueue) text.Append($"\t{NetProtoBridge.MSG_IDToName((MessageBaseType)message.id)}: size = {message.dataSize}\n");
        ULogFile.Shared.instance.LogWarning(text.Append("Dump Message Queue end.\n").ToString());
    }

    void ResetReceiving()
    {
        ClearRecvQueue();
        _handleRecvMessageRecorder.Clear();
        _skipFrame = _totalSmoothTimeMS = 0;
    }

    bool IsDelayed(float deltaTime)
    {
        if (!enableHandleDelay || handleDelayRange.y <= 0) return false;
        if (_netDelayTime > 0)
        {
            _netDelayTime -= deltaTime;
            return true;
        }
        _netDelayTime = Engine.Random.Range(handleDelayRange.x, handleDelayRange.y);
        return false;
    }

    bool IsForNextFrame(MessageData next, int start)
    {
        int now = Now, elapsed = now - start, age = now - next.timeStamp;
        if (elapsed < BusyFrameMS && ABMApi.loadingTimeMSPerFrame < BusyFrameMS) return false;
        if (age < OldMessageMS)
        {
            if (_totalSmoothTimeMS >= LongestSmoothingMS) return false;
            _totalSmoothTimeMS += elapsed;
            return true;
        }
        bool isSlow = ABMApi.fps < ABMApi.avgFps / 2 || ABMApi.fps < 10;
        if (!isSlow || _totalSmoothTimeMS != 0) return false;
        _totalSmoothTimeMS = 1;
        return true;
    }

    /// <summary>False when the message has to be offered again.</summary>
    bool IsTaken(MessageData data, float blockingStep)
    {
        // A handler that steps the client reads on in its own message afterwards.
        FastestBinaryReader? outer = _curReader;
        FastestBinaryReader reader = _curReader = outer == null ? _binaryReader : new FastestBinaryReader(s_emptyBuffer);
        reader.BindBuffer(data.data ?? s_emptyBuffer);
        LuaNetProto.BeginRead(reader);
        BaseMessage? msg = null;
        try
        {
            msg = Decode(data, reader);
            return msg == null || messageFilter?.Invoke(msg) == false || Offer(msg, data) || !IsWaitedFor(msg, blockingStep);
        }
        catch (Exception failure)
        {
            PrintNetworkError($"HandleNetMessage failed: {failure}", msg);
            return true;
        }
        finally
        {
            reader.Close();
            _curReader = outer;
            if (outer != null) LuaNetProto.BeginRead(outer);
            else LuaNetProto.EndRead();
        }
    }

    /// <summary>A class that reads more or less than the body is reported; its message is used all the same.</summary>
    BaseMessage? Decode(MessageData data, FastestBinaryReader reader)
    {
        BaseMessage? msg = null;
        try
        {
            msg = NetProtoBridge.MessageFactory_Create((MessageBaseType)data.id, reader);
        }
        catch (Exception failure)
        {
            PrintNetworkError($"Serialize NetMessage failed: {failure}", null);
        }
        int consumed = reader.GetOffset();
        data.parsed = (sbyte)(consumed == data.dataSize ? 1 : -1);
        if (data.parsed < 0)
            ULogFile.Shared.instance.LogError(
                $"[Net] Deserialize net message '{(MessageBaseType)data.id}:{data.id}' incorrect! size = {consumed}/{data.dataSize}");
        else if (logMessageEnable && (_tracingMsgIds.Count == 0 || _tracingMsgIds.Contains((MessageBaseType)data.id)))
            ULogFile.Shared.instance.Log("[Networker] received '{0}', size = {1}", msg?.GetType().Name ?? data.id.ToString(), data.dataSize);
        return msg;
    }

    bool Offer(BaseMessage msg, MessageData data)
    {
        // Its class has read it to the end, and scripts read it too.
        _curReader!.BaseStream.Seek(0, SeekOrigin.Begin);
        if (handleMessageHook)
        {
            bool isNew = _handleRecvMessageRecorder.Add(data.instanceId);
            handleMessageHook.Invoke(msg, isNew ? 0 : 1, data.instanceId.Value);
        }
        return HandleNetMessage(msg);
    }

    /// <summary>A handler that fails stops no other. One that comes meanwhile hears the next message; one that goes hears no more.</summary>
    bool HandleNetMessage(BaseMessage msg)
    {
        if (!_handlers.TryGetValue(msg.GetId(), out List<NetMessageHandler>? handlers)) return defaultHandler?.Invoke(msg) ?? false;
        using var region = new FunctionCallStackScope((int)msg.GetId());
        using var called = GlobalBuffer<NetMessageHandler>.Get();
        called.AddRange(handlers);
        foreach (NetMessageHandler handler in called)
        {
            if (!_handlers.TryGetValue(msg.GetId(), out handlers) || !handlers.Contains(handler)) continue;
            _curReader!.BaseStream.Seek(0, SeekOrigin.Begin);
            try
            {
                handler(msg);
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
        }
        return true;
    }

    /// <summary>Whether to keep a message for a handler that may still be registered. Only for a while, and not once the connection is lost.</summary>
    bool IsWaitedFor(BaseMessage msg, float blockingStep)
    {
        if (_lastConnectedFlag && (_blockingTime <= MaxMsgBlockingTime || _blockingFrame <= MaxMsgBlockingFrame))
        {
            _blockingTime += blockingStep;
            _blockingFrame++;
            return true;
        }
        PrintNetworkError($"Netmsg:{msg.GetType().Name} not handled, out of blocking time, pop it.", msg);
        return false;
    }

    /// <summary>Makes the message the first of the queue again.</summary>
    void PutBack(MessageData data)
    {
        _recvQueue.Enqueue(data);
        for (int others = _recvQueue.Count - 1; others > 0; others--) _recvQueue.Enqueue(_recvQueue.Dequeue());
    }

    static void Release(MessageData? data)
    {
        BlockPool<byte>.sharedInstance.Free(ref data!.data);
        MessageData.Free(ref data);
    }
}
