using System;
using System.Net;
using System.Net.Sockets;
using System.Threading.Tasks;

/// <summary>A web server on a free port of this machine. Requests reach the answer in their order, and it need not end before the next one.</summary>
sealed class LocalServer : IDisposable
{
    readonly HttpListener _listener;
    readonly Func<HttpListenerContext, Task> _answer;

    internal LocalServer(Func<HttpListenerContext, Task> answer)
    {
        _answer = answer;
        _listener = Open(out int port);
        Port = port;
        Task.Run(Listen);
    }

    internal int Port { get; }
    internal string Url => $"http://127.0.0.1:{Port}";

    public void Dispose() => _listener.Close();

    internal static int FreePort()
    {
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        return ((IPEndPoint)listener.LocalEndpoint).Port;
    }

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

    async Task Listen()
    {
        try
        {
            while (true) _ = _answer(await _listener.GetContextAsync());
        }
        catch (Exception) when (!_listener.IsListening) { }
    }
}
