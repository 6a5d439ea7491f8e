using System;
using System.IO;
using System.Net;
using System.Net.Http;
using System.Security.Cryptography;
using System.Text;
using System.Threading.Tasks;
using Content;

namespace Player.Tests;

/// <summary>Stands before the content server, and has another list of game servers than it. The list can change at any moment.</summary>
sealed class ServerNews : IDisposable
{
    static readonly string s_root = Path.GetFullPath(PlayerProcess.ProgramFolder + "../../../../../");

    readonly LocalServer _web;
    readonly HttpClient _content;
    volatile byte[] _list = [];

    internal ServerNews(ServerProcess server) => (_content, _web) = (server.Client, new LocalServer(Answer));

    internal string Address => $"127.0.0.1:{_web.Port}";

    /// <summary>The list as it lies in the game's content.</summary>
    internal static string Usual { get; } = File.ReadAllText(s_root + "content/StreamingAssets/ServerList.json");

    public void Dispose() => _web.Dispose();

    /// <param name="isSigned">By whoever has built the game.</param>
    internal void Tell(string list, bool isSigned = true)
    {
        using var key = RSA.Create();
        key.ImportFromPem(File.ReadAllText(s_root + "game/signing.pem"));
        _list = isSigned ? ServerList.Sign(list, key) : Encoding.UTF8.GetBytes(list);
    }

    async Task Answer(HttpListenerContext context)
    {
        using HttpListenerResponse answer = context.Response;
        string path = context.Request.Url!.AbsolutePath;
        try
        {
            if (path.EndsWith(ServerList.FileName, StringComparison.Ordinal))
            {
                answer.OutputStream.Write(_list);
                return;
            }
            using HttpResponseMessage file = await _content.GetAsync(path);
            answer.StatusCode = (int)file.StatusCode;
            await file.Content.CopyToAsync(answer.OutputStream);
        }
        catch (Exception failure) when (failure is HttpListenerException or HttpRequestException or IOException)
        {
            // The game or the server has gone.
        }
    }
}
