using System;
using System.Buffers.Binary;
using System.Numerics;
using Morvek.Base;

namespace Network;

/// <summary>
/// Masks and unmasks the bodies of messages with two keys, as the game server expects it. This is no encryption. What the client sends is masked only
/// after the server has sent a key.
/// </summary>
public sealed class NetPacker
{
    /// <summary>The size of the head of a sent frame: length, message and checksum.</summary>
    internal const int SendHeadSize = MessageData.HeaderBufferSize + Networker.CheckSumSize;

    readonly byte[] _sharedKey;
    byte[]? _sessionKey;
    byte[] _recvDecodeKey;

    public NetPacker() => _recvDecodeKey = _sharedKey = ReadSharedKey();

    /// <summary>Masks a frame that is about to be sent, in its place. A second time takes the mask off.</summary>
    public (byte[]? data, int len) Pack(byte[]? data, int len)
    {
        if (data != null && _sessionKey != null && len > SendHeadSize) Mask(data.AsSpan(SendHeadSize, len - SendHeadSize), _sessionKey);
        return (data, len);
    }

    /// <summary>Unmasks the body of a received frame, in its place.</summary>
    public MessageData Unpack(MessageData msg)
    {
        if (msg.data != null) Mask(msg.data.AsSpan(0, (int)msg.dataSize), _recvDecodeKey);
        return msg;
    }

    /// <summary>An empty key changes nothing.</summary>
    public void SetKey(byte[]? k)
    {
        if (k is { Length: > 0 }) _sessionKey = k;
    }

    /// <summary>An empty key changes nothing.</summary>
    public void SetDecodeKey(byte[]? k)
    {
        if (k is { Length: > 0 }) _recvDecodeKey = k;
    }

    public byte[] GetSessionKey() => _sessionKey ?? [];

    public void Clear() => _sessionKey = null;

    /// <summary>For a new connection, which begins with the key that both sides have.</summary>
    internal void Reset() => (_sessionKey, _recvDecodeKey) = (null, _sharedKey);

    /// <summary>The key begins anew with each body, and repeats along it.</summary>
    internal static void Mask(Span<byte> body, byte[] key)
    {
        // Masks a whole vector at once, with a vector that the repeated key fills.
        if (body.Length >= 4 * Vector<byte>.Count && Vector<byte>.Count % key.Length == 0)
        {
            Span<byte> repeated = stackalloc byte[Vector<byte>.Count];
            for (int i = 0; i < repeated.Length; i++) repeated[i] = key[i % key.Length];
            var mask = new Vector<byte>(repeated);
            while (body.Length >= Vector<byte>.Count)
            {
                (new Vector<byte>(body) ^ mask).CopyTo(body);
                body = body[Vector<byte>.Count..];
            }
        }
        for (int i = 0, k = 0; i < body.Length; i++, k = k + 1 == key.Length ? 0 : k + 1) body[i] ^= key[k];
    }

    /// <summary>The key that client and server have in their settings.</summary>
    static byte[] ReadSharedKey()
    {
        string digits = ApplicationStreamingAssetsLoader.Config.builtin["net"]?.Get("receive_key", "") ?? "";
        try
        {
            if (digits.Length > 0) return Convert.FromHexString(digits);
        }
        catch (FormatException)
        {
        }
        ULogFile.Shared.instance.LogError("The setting net.receive_key ('{0}') is no key of hexadecimal digits: what the game server says cannot be read.",
            digits);
        return [0];
    }
}

/// <summary>A received message that waits to be handled. Pooled; its body is a block of another pool.</summary>
public sealed class MessageData : IRefable
{
    /// <summary>The size of the head of a received frame: length and message.</summary>
    public const int HeaderBufferSize = 6;

    static ID32Generator s_idGen;

    public ushort id;
    /// <summary>Of the body.</summary>
    public uint dataSize;
    /// <summary>May be longer than the body; null without one.</summary>
    public byte[]? data;
    public int timeStamp;
    /// <summary>0 until the message was decoded; then 1, or -1 when its class did not take the whole body.</summary>
    public sbyte parsed;
    public ID32 instanceId { get; private set; }

    static MessageData()
    {
        SimplePool<MessageData>.CreateInstance = static () => new MessageData();
        SimplePool<MessageData>.CtorFunc = static message => message.Reset(s_idGen.GenerateUUID());
        SimplePool<MessageData>.DtorFunc = static message => message.Reset(ID32.Zero);
    }

    MessageData() { }

    public ID64 GetRefID() => instanceId.Value;

    public static MessageData Allocate() => SimplePool<MessageData>.sharedInstance.Allocate();
    public static void Free(ref MessageData? m) => SimplePool<MessageData>.sharedInstance.Free(ref m);
    public static void ResetPool() => SimplePool<MessageData>.sharedInstance.Clear();

    /// <summary>Reads the head of a frame; false when it is incomplete.</summary>
    public bool FromReceivedBuf(ReadOnlySpan<byte> buf)
    {
        if (buf.Length < HeaderBufferSize) return false;
        dataSize = BinaryPrimitives.ReadUInt32LittleEndian(buf) - HeaderBufferSize;
        id = BinaryPrimitives.ReadUInt16LittleEndian(buf[4..]);
        return true;
    }

    void Reset(ID32 identity) => (id, dataSize, data, timeStamp, parsed, instanceId) = (0, 0, null, 0, 0, identity);
}
