using System;
using System.Collections.Concurrent;
using System.IO;
using System.Net;
using System.Text;
using System.Threading.Tasks;

namespace Launcher.Tests.Servers;

/// <summary>A web server on this machine. It answers the paths that it has texts for, and keeps what was sent to it.</summary>
sealed class ListServer : IDisposable
{
    readonly LocalServer _server;

    public ListServer() => _server = new LocalServer(Answer);

    public string Url => _server.Url;
    public ConcurrentDictionary<string, string> Texts { get; } = new();
    public ConcurrentQueue<string> Requests { get; } = new();

    public void Dispose() => _server.Dispose();

    Task Answer(HttpListenerContext context)
    {
        HttpListenerRequest request = context.Request;
        using var body = new StreamReader(request.InputStream);
        Requests.Enqueue($"{request.HttpMethod} {request.RawUrl} {request.ContentType} {body.ReadToEnd()}".TrimEnd());
        bool isKnown = Texts.TryGetValue(request.RawUrl!, out string? text);
        context.Response.StatusCode = isKnown ? 200 : 404;
        context.Response.Close(Encoding.UTF8.GetBytes(text ?? "not here"), false);
        return Task.CompletedTask;
    }
}
