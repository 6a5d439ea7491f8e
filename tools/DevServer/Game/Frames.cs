using System;
using System.Buffers.Binary;
using System.IO;
using System.Security.Cryptography;
using System.Threading;
using System.Threading.Channels;
using System.Threading.Tasks;

namespace DevServer;

/// <summary>
/// The frames of one connection. The game sends length, number, checksum and body, masked with the key of this connection; it gets length,
/// number and body, masked with the key that all share.
/// </summary>
sealed class Frames(Stream stream, byte[] sharedKey)
{
    const int HeadOfGame = 7, HeadOfServer = 6, LargestFrame = 40960;
    /// <summary>A game that has not taken so many messages stands still, and loses its line: it connects again when it goes on.</summary>
    const int MostWaiting = 1000;

    readonly Channel<Message> _waiting = Channel.CreateBounded<Message>(MostWaiting);
    readonly CancellationTokenSource _stall = new();
    volatile bool _isEnding;

    /// <summary>The game masks all frames that it sends with this key, and sends none before it has got it.</summary>
    internal byte[] Key { get; } = RandomNumberGenerator.GetBytes(16);

    /// <summary>Throws an <see cref="InvalidDataException"/> for what no game sends, an <see cref="EndOfStreamException"/> at the end.</summary>
    internal async Task<(ushort Id, byte[] Body)> Read(CancellationToken end)
    {
        byte[] head = new byte[HeadOfGame];
        await stream.ReadExactlyAsync(head, end);
        uint length = BinaryPrimitives.ReadUInt32LittleEndian(head);
        if (length is < HeadOfGame or > LargestFrame) throw new InvalidDataException($"a frame of {length} bytes");
        byte[] body = new byte[length - HeadOfGame];
        await stream.ReadExactlyAsync(body, end);
        Mask(body, Key);
        byte sum = 0;
        foreach (byte value in body) sum += value;
        ushort id = BinaryPrimitives.ReadUInt16LittleEndian(head.AsSpan(4));
        return sum == head[6] ? (id, body) : throw new InvalidDataException($"message {id} has the checksum {head[6]}, its bytes have {sum}");
    }

    /// <summary>Puts the message behind those that wait for the line. Nobody ever waits for another player's game.</summary>
    internal void Send(Message message)
    {
        // Whoever waits for it goes on elsewhere, and not in the middle of what this caller does.
        if (!_waiting.Writer.TryWrite(message) && !_isEnding) _ = _stall.CancelAsync();
    }

    /// <summary>The messages that wait are the last ones.</summary>
    internal void EndSending()
    {
        _isEnding = true;
        _waiting.Writer.TryComplete();
    }

    /// <summary>Brings the messages to the game, until the last one has gone or the line breaks.</summary>
    internal async Task Write(CancellationToken end)
    {
        using var either = CancellationTokenSource.CreateLinkedTokenSource(end, _stall.Token);
        try
        {
            await foreach (Message message in _waiting.Reader.ReadAllAsync(either.Token)) await Write(message, either.Token);
        }
        catch (OperationCanceledException) when (_stall.IsCancellationRequested)
        {
            throw new InvalidDataException($"the game has not taken {MostWaiting} messages");
        }
    }

    async Task Write(Message message, CancellationToken end)
    {
        byte[] body = message.ToBytes(), frame = new byte[HeadOfServer + body.Length];
        Mask(body, sharedKey);
        BinaryPrimitives.WriteUInt32LittleEndian(frame, (uint)frame.Length);
        BinaryPrimitives.WriteUInt16LittleEndian(frame.AsSpan(4), message.Form.Id);
        body.CopyTo(frame, HeadOfServer);
        // In two pieces, as a network may deliver it: so a game that counts on whole frames fails here, not at its players.
        int half = frame.Length / 2 + 1;
        await stream.WriteAsync(frame.AsMemory(0, half), end);
        await stream.WriteAsync(frame.AsMemory(half), end);
    }

    static void Mask(Span<byte> body, byte[] key)
    {
        for (int i = 0; i < body.Length; i++) body[i] ^= key[i % key.Length];
    }
}
