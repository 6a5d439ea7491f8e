using System;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using System.Threading;
using System.Threading.Tasks;
using Microsoft.AspNetCore.Http;

namespace DevServer;

/// <summary>The accounts of the channel through which players sign in: a name is enough, and brings a token that only this server can make.</summary>
sealed class Accounts
{
    const int LongestName = 20;

    /// <summary>Names for players who have none yet.</summary>
    static readonly string[] s_newNames = ["Wren", "Linnet", "Siskin", "Robin", "Heron", "Plover", "Martin", "Dunnock"];

    readonly Lock _lock = new();
    readonly byte[] _secret;
    readonly string _names;

    internal Accounts(string folder)
    {
        string file = Path.Combine(folder, "accounts.key");
        _names = Path.Combine(folder, "accounts.txt");
        if (!File.Exists(file)) PrivateFile.Write(file, RandomNumberGenerator.GetBytes(32));
        _secret = PrivateFile.Read(file);
    }

    internal async Task SignIn(HttpContext context)
    {
        string name = context.Request.HasFormContentType ? (await context.Request.ReadFormAsync())["name"].ToString().Trim() : "";
        if (name.Length is 0 or > LongestName || !name.All(static c => char.IsLetterOrDigit(c) || c is ' ' or '-'))
        {
            context.Response.StatusCode = StatusCodes.Status400BadRequest;
            return;
        }
        lock (_lock)
        {
            if (!Names().Contains(name)) File.AppendAllLines(_names, [name]);
        }
        await LetIn(context, name);
    }

    /// <summary>Gives a new player a name that nobody else has, also when several come at the same moment.</summary>
    internal Task SignUp(HttpContext context)
    {
        string name;
        lock (_lock)
        {
            name = NewName(Names());
            File.AppendAllLines(_names, [name]);
        }
        return LetIn(context, name);
    }

    /// <summary>Answers with the names of all who have signed in here.</summary>
    internal Task List(HttpContext context) => context.Response.WriteAsJsonAsync(Names());

    /// <summary>The name that belongs to a user id; empty for an id without an account here.</summary>
    internal string NameOf(string uid) => Names().FirstOrDefault(name => UidOf(name) == uid) ?? "";

    internal bool Holds(string uid, string token) =>
        CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(TokenOf(uid)), Encoding.UTF8.GetBytes(token));

    Task LetIn(HttpContext context, string name)
    {
        string uid = UidOf(name);
        return context.Response.WriteAsJsonAsync(new { uid, token = TokenOf(uid), name });
    }

    static string NewName(string[] known)
    {
        for (int i = 0; ; i++)
        {
            string name = s_newNames[i % s_newNames.Length] + (i < s_newNames.Length ? "" : $" {i / s_newNames.Length + 1}");
            if (!known.Contains(name)) return name;
        }
    }

    static string UidOf(string name) => "u-" + Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(name)).AsSpan(0, 6));

    string TokenOf(string uid) => "tok-" + Convert.ToHexStringLower(HMACSHA256.HashData(_secret, Encoding.UTF8.GetBytes(uid)).AsSpan(0, 16));

    string[] Names() => File.Exists(_names) ? File.ReadAllLines(_names) : [];
}
