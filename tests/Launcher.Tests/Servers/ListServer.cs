using System;
using System.Collections.Concurrent;
using System.IO;
using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Threading.Tasks;

namespace Launcher.Tests.Servers;

/// <summary>A web server on this machine. It answers the paths that it has texts for, and keeps what was sent to it.</summary>
sealed class ListServer : IDisposable
{
    readonly HttpListener _listener = new();

    public ListServer()
    {
        Url = $"http://127.0.0.1:{FreePort()}";
        _listener.Prefixes.Add(Url + "/");
        _listener.Start();
        Task.Run(Listen);
    }

    public string Url { get; }
    public ConcurrentDictionary<string, string> Texts { get; } = new();
    public ConcurrentQueue<string> Requests { get; } = new();

    public void Dispose() => _listener.Close();

    async Task Listen()
    {
        try
        {
            while (true) Answer(await _listener.GetContextAsync());
        }
        catch (Exception) when (!_listener.IsListening) { }
    }

    void Answer(HttpListenerContext context)
    {
        HttpListenerRequest request = context.Request;
        using var body = new StreamReader(request.InputStream);
        Requests.Enqueue($"{request.HttpMethod} {request.RawUrl} {request.ContentType} {body.ReadToEnd()}".TrimEnd());
        bool isKnown = Texts.TryGetValue(request.RawUrl!, out string? text);
        context.Response.StatusCode = isKnown ? 200 : 404;
        context.Response.Close(Encoding.UTF8.GetBytes(text ?? "not here"), false);
    }

    static int FreePort()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        return ((IPEndPoint)listener.LocalEndpoint).Port;
    }
}
