using System;
using System.IO;
using Engine;
using Morvek.Base;

namespace Network;

// Messages become frames in one buffer, which the transport copies.
partial class Networker
{
    static ID32Generator s_msgInstanceGen;

    readonly byte[] m_serializeBuffer;
    readonly FastestBinaryWriter m_binaryWriter;

    /// <summary>Told of every attempt to send a message: its number, the message, and whether it went out.</summary>
    public BetterEvent<ID32, BaseMessage, bool> postMessageHook;

    /// <summary>Holds sent messages back for a time of this range in seconds, as a slow line does.</summary>
    public bool enableSendDelay { get; set; }
    public Vector2 sendDelayRange { get; set => field = ToRange(value); } = new(2, 4);

    public Networker()
    {
        m_serializeBuffer = new byte[BaseMessage.BYTE_BUFFER_SIZE];
        m_binaryWriter = new FastestBinaryWriter(m_serializeBuffer);
        m_binaryReader = new FastestBinaryReader(_EMPTY_BUFFER);
    }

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

    /// <summary>False when the message was not handed over: there is no line, or it has no body that could be written.</summary>
    /// <param name="instanceId">By which listeners know this sending; a new one without it.</param>
    /// <param name="resetAfterSent">In any case, also when it was not sent.</param>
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
        BeginFrame(type);
        return Send(FinishFrame(0), encrypt: true, delayInMS);
    }

    /// <summary>A frame that somebody else has built.</summary>
    public bool SendBytes(byte[] bytes, int size, bool encrypt, int delayInMS)
    {
        try
        {
            if (encrypt) m_packer.Pack(bytes, size);
            return m_net.Write(bytes, size, DelayOf(delayInMS));
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }

    /// <summary>In the place of a proxy, the game's message goes out.</summary>
    bool WriteFrame(ref BaseMessage msg, int delayInMS)
    {
        BeginFrame(msg.GetId());
        int length = msg.Serialize(m_binaryWriter);
        if (length < 0 && msg is BaseMessageSendData proxy && proxy.GetSharedInstanceToSend() is { } real)
        {
            msg = real;
            length = real.Serialize(m_binaryWriter);
        }
        return length >= 0 && Send(FinishFrame(length), encrypt: true, delayInMS);
    }

    void BeginFrame(MessageBaseType id)
    {
        m_binaryWriter.Seek(0, SeekOrigin.Begin);
        m_binaryWriter.Write(0);
        m_binaryWriter.Write((ushort)id);
        m_binaryWriter.Write((byte)0);
    }

    int FinishFrame(int bodyLength)
    {
        int length = bodyLength + NetPacker.SendHeadSize;
        m_binaryWriter.Seek(0, SeekOrigin.Begin);
        m_binaryWriter.Write(length);
        m_serializeBuffer[MessageData.HeaderBufferSize] = CheckSum(m_serializeBuffer, length);
        return length;
    }

    bool Send(int length, bool encrypt, int delayInMS) => SendBytes(m_serializeBuffer, length, encrypt, delayInMS);

    int DelayOf(int delayInMS) => enableSendDelay && sendDelayRange.y > 0 ? Math.Max(delayInMS, (int)(Engine.Random.Range(sendDelayRange.x, sendDelayRange.y) * 1000)) : delayInMS;

    static Vector2 ToRange(Vector2 value)
    {
        value = new Vector2(MathF.Max(0, value.x), MathF.Max(0, value.y));
        return value.y < value.x ? new Vector2(value.y, value.x) : value;
    }
}
