using System;
using System.Collections.Generic;
using System.Security.Cryptography;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Which code may run: a list of digests, signed by whoever builds the game. A newer list can come with a patch; the key to check it
/// is taken from the installed package only. Any thread.
/// </summary>
public static class SignedDigests
{
    public const string ListFile = "CodeDigests.json", SignatureFile = "CodeDigests.sig", KeyFile = "CodeKey.pem";

    static readonly object s_lock = new();
    static Dictionary<string, string>? s_digests;
    static bool s_usesInstalled;

    /// <summary>The list came with a patch.</summary>
    public static bool isPatched { get; private set; }

    /// <summary>Whether the list has exactly this content under the name.</summary>
    public static bool IsTrusted(string name, ReadOnlySpan<byte> content) =>
        Digests().TryGetValue(name, out string? digest) && digest == Convert.ToHexStringLower(SHA256.HashData(content));

    /// <summary>Whether the list has exactly this content under any name.</summary>
    public static bool IsTrusted(ReadOnlySpan<byte> content) => Digests().ContainsValue(Convert.ToHexStringLower(SHA256.HashData(content)));

    /// <summary>What the list has under the names. It tells one version of the code from another before any of it is read.</summary>
    /// <param name="installed">Asks the list that was installed, whichever counts now.</param>
    public static string Describe(string[] names, bool installed = false)
    {
        Dictionary<string, string> digests = installed ? Load(true, out _) : Digests();
        return string.Join(' ', Array.ConvertAll(names, name => $"{name}:{digests.GetValueOrDefault(name)}"));
    }

    static Dictionary<string, string> Digests()
    {
        lock (s_lock)
        {
            if (s_digests != null) return s_digests;
            s_digests = Load(s_usesInstalled, out bool isFromCopy);
            isPatched = isFromCopy;
            return s_digests;
        }
    }

    /// <summary>After a patch.</summary>
    public static void Reload()
    {
        lock (s_lock) (s_digests, s_usesInstalled) = (null, false);
    }

    /// <summary>From now on only what was installed is trusted, until the next patch.</summary>
    public static void UseInstalled()
    {
        lock (s_lock) (s_digests, s_usesInstalled) = (null, true);
    }

    static Dictionary<string, string> Load(bool onlyInstalled, out bool isFromCopy)
    {
        string key = LoadKey();
        if (key.Length > 0)
        {
            if (!onlyInstalled && TryLoad(key, fromPackage: false, out isFromCopy) is { } patched) return patched;
            if (TryLoad(key, fromPackage: true, out isFromCopy) is { } installed) return installed;
        }
        isFromCopy = false;
        ULogFile.Shared.instance.LogError("There is no validly signed list of code; no code will be loaded.");
        return [];
    }

    /// <summary>Empty where there is none.</summary>
    static string LoadKey()
    {
        bool isInstalled = true;
        string key = StreamingAssetsLoader.LoadText(KeyFile, ref isInstalled, out StreamingAssetsLoader.AssetLocation location, true, false);
        // The data package is a download; it is the installed data only in a browser.
        bool isOurs = location.type != StreamingAssetsLoader.AssetLocation.Type.ExternalPackage || EngineUtils.buildPlatform == BuildPlatform.WebGL;
        return isOurs ? key : "";
    }

    /// <summary>Whether whoever builds the game has signed this text.</summary>
    public static bool IsSigned(byte[] text, byte[] signature) => LoadKey() is { Length: > 0 } key && IsSigned(key, text, signature);

    static bool IsSigned(string key, byte[] text, byte[] signature)
    {
        try
        {
            using var rsa = RSA.Create();
            rsa.ImportFromPem(key);
            return rsa.VerifyData(text, signature, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1);
        }
        catch (Exception e) when (e is CryptographicException or ArgumentException)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    static Dictionary<string, string>? TryLoad(string key, bool fromPackage, out bool isFromCopy)
    {
        bool builtin = fromPackage;
        byte[]? list = StreamingAssetsLoader.LoadBytes(ListFile, ref builtin, false);
        isFromCopy = !builtin;
        builtin = fromPackage;
        byte[]? signature = StreamingAssetsLoader.LoadBytes(SignatureFile, ref builtin, false);
        if (list == null || signature == null) return null;
        if (IsSigned(key, list, signature)) return Read(list);
        ULogFile.Shared.instance.LogWarning("The signature of '{0}' is wrong; the list is not used.", ListFile);
        return null;
    }

    static Dictionary<string, string> Read(byte[] list)
    {
        var digests = new Dictionary<string, string>(StringComparer.Ordinal);
        JsonNode? json = JsonNode.Parse(System.Text.Encoding.UTF8.GetString(list));
        for (int i = 0; i < (json?.Count ?? 0); i++) digests[json!.Names[i]] = json.Children[i].Text ?? "";
        return digests;
    }
}
