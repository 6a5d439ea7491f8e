/*
 * Leads a made-up host name to a local server by replacing the application's profile, and puts the
 * former profile back on disposal.
 */
using System;
using System.Net;
using System.Text;
using System.Threading.Tasks;

namespace Engine.Tests;

/// <summary>A web server on a free port of this machine; the client reaches it under a made-up name.</summary>
sealed class LoopbackServer : IDisposable
{
    internal const string Host = "content.example";

    readonly LocalServer _server;
    /// <summary>
    /// Field initialisers run before the constructor's body, so this holds the profile from before
    /// the replacement.
    /// </summary>
    readonly HostProfile _profile = Application.Profile;

    internal LoopbackServer(Func<HttpListenerContext, Task> answer)
    {
        // Runs the answer on the thread pool, so that one which blocks does not hold up its
        // caller.
        _server = new LocalServer(context => Task.Run(() => answer(context)));
        Application.Profile = _profile with { HostNames = new() { [Host] = $"127.0.0.1:{_server.Port}" } };
    }

    internal static string Url => $"http://{Host}/";

    internal static void Reply(HttpListenerContext context, int status, string body)
    {
        context.Response.StatusCode = status;
        context.Response.Close(Encoding.UTF8.GetBytes(body), false);
    }

    public void Dispose()
    {
        _server.Dispose();
        Application.Profile = _profile;
    }
}
