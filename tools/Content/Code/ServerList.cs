using System;
using System.Security.Cryptography;
using System.Text;
using Engine;

namespace Content;

/// <summary>The list of game servers. Games get it over lines that anybody can read and change, so it is signed.</summary>
static class ServerList
{
    internal const string FileName = "ServerList.json";
    const string SignMember = "sign";

    /// <summary>
    /// Adds the signature of the text that the list gives without white space and with sorted names. A list that somebody else has signed stays as it is.
    /// </summary>
    internal static byte[] Sign(string list, RSA key)
    {
        JsonNode root = JsonNode.Parse(list) ?? throw new FormatException($"{FileName} is no list");
        if (root[SignMember] == null)
        {
            byte[] text = Encoding.UTF8.GetBytes(root.ToString(false, sorted: true));
            root[SignMember] = Convert.ToBase64String(key.SignData(text, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1));
        }
        return Encoding.UTF8.GetBytes(root.ToString(pretty: true));
    }
}
