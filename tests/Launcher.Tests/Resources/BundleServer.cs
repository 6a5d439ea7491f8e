using System;
using System.Collections.Concurrent;
using System.Net;
using System.Threading;
using System.Threading.Tasks;

namespace Launcher.Tests.Resources;

/// <summary>A slow web server on this machine, which notes what is asked for and how many requests it has at once.</summary>
sealed class BundleServer : IDisposable
{
    const int AnswerTimeMS = 40, MostDelays = 250;

    readonly LocalServer _server;
    int _running;

    public BundleServer() => _server = new LocalServer(Answer);

    public string Url => _server.Url;
    public ConcurrentDictionary<string, byte[]> Files { get; } = new();
    public ConcurrentQueue<string> Requests { get; } = new();
    public int MostAtOnce { get; private set; }
    /// <summary>The first bundles are held back until so many are asked for at once, however slow the machine is.</summary>
    public int AwaitedAtOnce { get; set; }

    public void Dispose() => _server.Dispose();

    async Task Answer(HttpListenerContext context)
    {
        string path = context.Request.Url!.AbsolutePath;
        Requests.Enqueue(path[(path.LastIndexOf('/') + 1)..]);
        MostAtOnce = Math.Max(MostAtOnce, Interlocked.Increment(ref _running));
        await Task.Delay(AnswerTimeMS);
        for (int i = 0; i < MostDelays && MostAtOnce < AwaitedAtOnce && path.EndsWith(".ab"); i++) await Task.Delay(AnswerTimeMS);
        Interlocked.Decrement(ref _running);
        bool isKnown = Files.TryGetValue(path, out byte[]? file);
        context.Response.StatusCode = isKnown ? 200 : 404;
        context.Response.Close(file ?? "<html>not here</html>"u8.ToArray(), false);
    }
}
