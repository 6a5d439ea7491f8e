using System;
using System.Collections.Generic;
using System.Linq;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Threading;

namespace Engine;

/// <summary>
/// Answers a browser on this machine, in debug builds or where the player's own settings switch it on. Every request must carry the
/// token that the terminal shows at the start (never the log, which players send in).
/// </summary>
[InstalledOnly]
public sealed class RemoteConsole : Behaviour
{
    public const string OptInKey = "RemoteConsole";
    const int Unauthorized = 401, NotFound = 404, Failed = 500;
    const int PortsToTry = 20;

    readonly List<(RouteAttribute Route, Action<RouteContext> Answer)> _routes = [];
    readonly Lock _gate = new();
    HttpListener? _listener;
    bool _isAnswering;

    public int port = 55055;

    public string token { get; } = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));

    public static bool isAllowed => Application.isDebugBuild || PlayerPrefs.GetInt(OptInKey) == 1;

    [Route("/run", "POST")]
    public static void RunCommand(RouteContext context)
    {
        using var reader = new System.IO.StreamReader(context.request.InputStream);
        Write(context.response, CommandRunner.Run(reader.ReadToEnd()));
    }

    public static void Write(HttpListenerResponse response, string text)
    {
        response.ContentType = "text/plain; charset=utf-8";
        response.OutputStream.Write(Encoding.UTF8.GetBytes(text));
    }

    /// <summary>Another running game may hold the port; then one of the next ports is taken.</summary>
    HttpListener? Open()
    {
        for (int tries = 0; tries < PortsToTry; tries++, port++)
        {
            var listener = new HttpListener();
            listener.Prefixes.Add($"http://127.0.0.1:{port}/");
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
        Debug.LogWarning($"The remote console finds no free port below {port}");
        return null;
    }

    void OnEnable()
    {
        if (!isAllowed) return;
        FindRoutes();
        _listener = Open();
        if (_listener == null) return;
        CommandRunner.isAllowed = true;
        new Thread(Listen) { Name = nameof(RemoteConsole), IsBackground = true }.Start(_listener);
        Console.WriteLine($"Remote console: http://127.0.0.1:{port}/run?token={token}");
    }

    void OnDisable()
    {
        lock (_gate)
        {
            // A command can switch off the console that it came through: its answer goes out first.
            if (!_isAnswering) _listener?.Close();
            _listener = null;
        }
    }

    void FindRoutes()
    {
        _routes.Clear();
        foreach (var (method, route) in MarkedMethods.Modules.SelectMany(MarkedMethods.Find<RouteAttribute>))
            _routes.Add((route, method.CreateDelegate<Action<RouteContext>>()));
    }

    void Listen(object? listener)
    {
        while (listener is HttpListener { IsListening: true } open)
        {
            try
            {
                HttpListenerContext context = open.GetContext();
                lock (_gate) _isAnswering = true;
                try
                {
                    Answer(context);
                }
                finally
                {
                    // Its disposal would cut the connection, on which the browser may be sending the next request.
                    context.Response.Close();
                    lock (_gate)
                    {
                        _isAnswering = false;
                        if (_listener != open) open.Close();
                    }
                }
            }
            catch (Exception failure) when (failure is HttpListenerException or ObjectDisposedException or InvalidOperationException)
            {
                // Closed while it waited, or the browser went away.
            }
            catch (Exception failure)
            {
                Debug.LogException(failure);
            }
        }
    }

    void Answer(HttpListenerContext context)
    {
        HttpListenerResponse response = context.Response;
        string given = context.Request.QueryString["token"] ?? "";
        if (!CryptographicOperations.FixedTimeEquals(Encoding.ASCII.GetBytes(given), Encoding.ASCII.GetBytes(token)))
        {
            response.StatusCode = Unauthorized;
            // Else the connection would be kept for another request, and this thread would wait until the body of this one has come.
            response.KeepAlive = false;
            return;
        }
        foreach (var (route, answer) in _routes)
        {
            var match = route.Pattern.Match(context.Request.Url!.AbsolutePath);
            if (!match.Success || !route.Methods.Split(',').Contains(context.Request.HttpMethod)) continue;
            Call(route, answer, new RouteContext(match, context.Request, response));
            return;
        }
        response.StatusCode = NotFound;
    }

    static void Call(RouteAttribute route, Action<RouteContext> answer, RouteContext context)
    {
        using var done = new ManualResetEventSlim();
        bool hasFailed = false;
        void Run()
        {
            try
            {
                answer(context);
            }
            catch (Exception failure)
            {
                hasFailed = true;
                Debug.LogException(failure);
            }
            done.Set();
        }
        if (!route.MainThread) Run();
        else MainThread.Post(Run);
        done.Wait();
        // Too late for an answer that is on its way already; whoever called takes care of that.
        if (hasFailed) context.response.StatusCode = Failed;
    }
}
