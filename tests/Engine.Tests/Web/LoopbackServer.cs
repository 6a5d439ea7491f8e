using System;
using System.Net;
using System.Net.Sockets;
using System.Text;
using System.Threading.Tasks;

namespace Engine.Tests;

/// <summary>A web server on a free port of this machine; the client reaches it under a made-up name.</summary>
sealed class LoopbackServer : IDisposable
{
    internal const string Host = "content.example";

    readonly HttpListener _listener;
    readonly Func<HttpListenerContext, Task> _answer;
    readonly HostProfile _profile = Application.Profile;

    internal LoopbackServer(Func<HttpListenerContext, Task> answer)
    {
        _answer = answer;
        _listener = Open(out int port);
        Application.Profile = _profile with { HostNames = new() { [Host] = $"127.0.0.1:{port}" } };
        Task.Run(Listen);
    }

    internal static string Url => $"http://{Host}/";

    /// <summary>Another program may take the free port in the meantime.</summary>
    static HttpListener Open(out int port)
    {
        while (true)
        {
            var listener = new HttpListener();
            port = FreePort();
            listener.Prefixes.Add($"http://*:{port}/");
            try
            {
                listener.Start();
                return listener;
            }
            catch (HttpListenerException)
            {
                listener.Close();
            }
        }
    }

    internal static int FreePort()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        return ((IPEndPoint)listener.LocalEndpoint).Port;
    }

    internal static void Reply(HttpListenerContext context, int status, string body)
    {
        context.Response.StatusCode = status;
        context.Response.Close(Encoding.UTF8.GetBytes(body), false);
    }

    public void Dispose()
    {
        _listener.Close();
        Application.Profile = _profile;
    }

    async Task Listen()
    {
        try
        {
            while (true)
            {
                var context = await _listener.GetContextAsync();
                _ = Task.Run(() => _answer(context));
            }
        }
        catch (Exception) when (!_listener.IsListening) { }
    }
}
