using System;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Morvek.Base;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Launcher;

/// <summary>Tells whether a server list comes from its publisher, and keeps what it says of persons out of logs.</summary>
public static class ServerListTrust
{
    /// <summary>
    /// Where the installed settings hold the key of whoever publishes lists: an elliptic-curve public key in base 64, or the name of the package's own key
    /// file, for lists that are signed as the game's code is. Without it no list is checked.
    /// </summary>
    public const string PublicKeySetting = "general_settings/serverListPublicKey";

    const string SignMember = "sign";
    const int LongestSignature = 1024;

    static readonly string[] s_personalMembers = ["devIds", "white", "uid", SignMember];

    /// <summary>A forged list would lead logins to a stranger's server, so every list that was not installed with the program must be signed.</summary>
    internal static bool IsTrusted(JsonNode root, AssetLocation location)
    {
        if (location.type is AssetLocation.Type.BuiltinFile or AssetLocation.Type.BuiltinPackage or AssetLocation.Type.BuiltinResources) return true;
        string? key = Config.TryGetValue(Config.builtin, PublicKeySetting)?.Text;
        if (string.IsNullOrEmpty(key) || IsSigned(root, key)) return true;
        ULogFile.Shared.instance.LogError("The server list from '{0}' is refused: its signature is missing or wrong.", location.pathOrUrl);
        return false;
    }

    /// <summary>"sign" holds the signature, in base 64, of the text that all other members give without white space and with sorted names.</summary>
    static bool IsSigned(JsonNode root, string publicKey)
    {
        byte[] signature = new byte[LongestSignature];
        if (!Convert.TryFromBase64String(root.Get(SignMember, ""), signature, out int length) || length == 0) return false;
        Array.Resize(ref signature, length);
        JsonNode content = JsonNode.NewObject();
        for (int i = 0; i < root.Count; i++)
        {
            if (root.Names[i] != SignMember) content.Add(root.Names[i], root.Children[i]);
        }
        byte[] text = Encoding.UTF8.GetBytes(content.ToString(false, sorted: true));
        // The key of the code is good for lists too: no list of servers holds digests of code, and no list of digests holds a server.
        if (publicKey == SignedDigests.KeyFile) return SignedDigests.IsSigned(text, signature);
        using ECDsa verifier = ECDsa.Create();
        verifier.ImportSubjectPublicKeyInfo(Convert.FromBase64String(publicKey), out _);
        return verifier.VerifyData(text, signature, HashAlgorithmName.SHA256, DSASignatureFormat.Rfc3279DerSequence);
    }

    /// <summary>The list as a log may show it: without what tells of persons and their devices.</summary>
    internal static string ToPrintable(string text)
    {
        if (JsonNode.Parse(text) is not { IsObject: true } root) return $"{text.Length} characters, no list";
        Mask(root);
        if (root["server"] is { IsObject: true } inner) Mask(inner);
        return root.ToString(true);

        static void Mask(JsonNode node)
        {
            foreach (string name in s_personalMembers)
            {
                if (node[name] != null) node[name] = "***";
            }
        }
    }
}
