using System;
using System.IO;
using System.Security.Cryptography;

namespace Engine;

/// <summary>A store whose file only its owner can open, encrypted with a key that lies in another owner-only file.</summary>
sealed class EncryptedStore(Func<string> path, Func<string> keyPath) : ValueStore(path)
{
    const int KeySize = 32, NonceSize = 12, TagSize = 16;

    protected override byte[] Read(string path)
    {
        ReadOnlySpan<byte> file = File.ReadAllBytes(path);
        if (file.Length < NonceSize + TagSize) throw new CryptographicException("the file is too short");
        byte[] content = new byte[file.Length - NonceSize - TagSize];
        using var cipher = new AesGcm(Key(), TagSize);
        cipher.Decrypt(file[..NonceSize], file[(NonceSize + TagSize)..], file[NonceSize..(NonceSize + TagSize)], content);
        return content;
    }

    protected override void Write(string path, byte[] content)
    {
        byte[] file = new byte[NonceSize + TagSize + content.Length];
        var nonce = file.AsSpan(0, NonceSize);
        RandomNumberGenerator.Fill(nonce);
        using var cipher = new AesGcm(Key(), TagSize);
        cipher.Encrypt(nonce, content, file.AsSpan(NonceSize + TagSize), file.AsSpan(NonceSize, TagSize));
        Keep(path, file);
    }

    /// <summary>Made at the first use, and anew when the present one is damaged: else nothing could be saved any more.</summary>
    byte[] Key()
    {
        if (File.Exists(keyPath()) && File.ReadAllBytes(keyPath()) is { Length: KeySize } present) return present;
        byte[] key = RandomNumberGenerator.GetBytes(KeySize);
        Keep(keyPath(), key);
        return key;
    }

    static void Keep(string path, byte[] content)
    {
        AtomicFile.Write(path, content, AtomicFile.OwnerOnly);
        AtomicFile.SyncFolderOf(path);
    }
}
