/*
 * Loads the digests in a data folder, replaces or adds those of newly compiled scripts, and writes
 * the list back with its signature. Publication makes one for each version, but calls Write only
 * for updates.
 */
using System;
using System.IO;
using System.Security.Cryptography;
using Engine;
using Morvek.Base;

namespace Publisher;

/// <summary>The signed list of the code that a version of the game may run.</summary>
sealed class CodeList(string data)
{
    readonly JsonNode _digests = JsonNode.Parse(File.ReadAllText($"{data}/{SignedDigests.ListFile}"))
        ?? throw new InvalidDataException($"'{SignedDigests.ListFile}' is no list");

    internal void Add(string name, byte[] code) => _digests[name] = Convert.ToHexStringLower(SHA256.HashData(code));

    internal void Write(string keyFile)
    {
        using var key = RSA.Create();
        key.ImportFromPem(File.ReadAllText(keyFile));
        // The same bytes are signed and written; formatting the list a second time could break the
        // signature.
        byte[] list = System.Text.Encoding.UTF8.GetBytes(_digests.ToString(pretty: true));
        File.WriteAllBytes($"{data}/{SignedDigests.ListFile}", list);
        File.WriteAllBytes($"{data}/{SignedDigests.SignatureFile}", key.SignData(list, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1));
    }
}
