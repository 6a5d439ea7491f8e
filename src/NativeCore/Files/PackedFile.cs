/*
 * Stores a byte array in a stream as a marked, deflated block and hands it back only when its
 * checks hold. Write compresses first, fills the head with both sizes and the CRC-32, encrypts the
 * compressed bytes if the key is not empty, then writes head, seal and bytes. Read goes the other
 * way: the mark in the head, not the key, decides whether Open decrypts before Decompress runs.
 * The CRC-32 covers the plain payload, so it is compared last.
 */
using System;
using System.Buffers.Binary;
using System.IO;
using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;
using Engine;

namespace NativeCore;

/// <summary>A payload, compressed, checked and with a key encrypted, that may follow a picture in the same file.</summary>
/// <remarks>Signature, size of the payload, its CRC-32, size of the stored bytes; with a key nonce and tag; then the stored bytes.</remarks>
static class PackedFile
{
    /// <summary>
    /// Eight bytes of mark and three 4-byte numbers at 8, 12 and 16 make the 20 of the head.
    /// </summary>
    const int HeadSize = 20, NonceSize = 12, TagSize = 16;

    static ReadOnlySpan<byte> PlainMark => "PACKFILE"u8;
    static ReadOnlySpan<byte> SealedMark => "PACKSEAL"u8;

    internal static void Write(Stream target, ReadOnlySpan<byte> payload, string key)
    {
        byte[] stored = Compress(payload);
        Span<byte> head = stackalloc byte[HeadSize];
        (key.Length == 0 ? PlainMark : SealedMark).CopyTo(head);
        BinaryPrimitives.WriteInt32LittleEndian(head[8..], payload.Length);
        BinaryPrimitives.WriteUInt32LittleEndian(head[12..], Crc32.Compute(payload));
        BinaryPrimitives.WriteInt32LittleEndian(head[16..], stored.Length);
        target.Write(head);
        if (key.Length > 0)
        {
            Span<byte> seal = stackalloc byte[NonceSize + TagSize];
            RandomNumberGenerator.Fill(seal[..NonceSize]);
            using var cipher = MakeCipher(key);
            // Encryption works in place and GCM keeps the length, so the stored size in the head
            // stays right. The head is authenticated along with the bytes: it must be complete
            // here, and any later change to it makes decryption fail.
            cipher.Encrypt(seal[..NonceSize], stored, stored, seal[NonceSize..], head);
            target.Write(seal);
        }
        target.Write(stored);
    }

    /// <summary>Reads from the stream's position on.</summary>
    /// <exception cref="InvalidDataException">There is no packed file here, or it is damaged.</exception>
    internal static byte[] Read(Stream source, string key)
    {
        Span<byte> head = stackalloc byte[HeadSize];
        source.ReadExactly(head);
        bool isSealed = head.StartsWith(SealedMark);
        if (!isSealed && !head.StartsWith(PlainMark)) throw new InvalidDataException("it is no packed file");
        int size = BinaryPrimitives.ReadInt32LittleEndian(head[8..]), storedSize = BinaryPrimitives.ReadInt32LittleEndian(head[16..]);

        Span<byte> seal = stackalloc byte[isSealed ? NonceSize + TagSize : 0];
        source.ReadExactly(seal);
        // Comes before the array is made, so a head that states more than the stream has left
        // costs no memory. The stream must know its length and position.
        if (size < 0 || storedSize < 0 || storedSize > source.Length - source.Position) throw new InvalidDataException("the packed file is cut");
        byte[] stored = new byte[storedSize];
        source.ReadExactly(stored);
        if (isSealed) Open(seal, head, stored, key);

        byte[] payload = Decompress(stored, size);
        bool isWhole = Crc32.Compute(payload) == BinaryPrimitives.ReadUInt32LittleEndian(head[12..]);
        return isWhole ? payload : throw new InvalidDataException("the packed file is damaged");
    }

    static void Open(ReadOnlySpan<byte> seal, ReadOnlySpan<byte> head, byte[] stored, string key)
    {
        using var cipher = MakeCipher(key);
        try
        {
            cipher.Decrypt(seal[..NonceSize], stored, seal[NonceSize..], stored, head);
        }
        catch (AuthenticationTagMismatchException)
        {
            throw new InvalidDataException("the key does not fit the packed file, or the file is damaged");
        }
    }

    static AesGcm MakeCipher(string key) => new(HKDF.DeriveKey(HashAlgorithmName.SHA256, Encoding.UTF8.GetBytes(key), 32), TagSize);

    static byte[] Compress(ReadOnlySpan<byte> payload)
    {
        var packed = new MemoryStream();
        // Disposing the deflate stream writes its last block, so that must happen before ToArray.
        using (var pack = new DeflateStream(packed, CompressionLevel.Optimal, leaveOpen: true)) pack.Write(payload);
        return packed.ToArray();
    }

    /// <summary>The stated size is believed only as far as the stored bytes can grow to it.</summary>
    static byte[] Decompress(byte[] stored, int size)
    {
        const int MostGain = 1032;
        // The 1L makes the product a long, which cannot overflow here. Ten stored bytes allow 11 *
        // 1032 = 11352 bytes; a larger stated size is refused before the allocation.
        if (size > (stored.Length + 1L) * MostGain) throw new InvalidDataException("the packed file states a wrong size");
        byte[] payload = new byte[size];
        using var unpack = new DeflateStream(new MemoryStream(stored), CompressionMode.Decompress);
        unpack.ReadExactly(payload);
        return unpack.ReadByte() < 0 ? payload : throw new InvalidDataException("the packed file is longer than it states");
    }
}
