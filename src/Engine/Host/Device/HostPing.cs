using System;
using System.Net.NetworkInformation;
using System.Threading.Tasks;

namespace Engine;

/// <summary>A ping to a host, sent by the constructor without blocking. Without an answer it is never done.</summary>
public sealed class HostPing : IDisposable
{
    const int TimeoutMilliseconds = 10_000;

    readonly Ping _ping = new();
    volatile int _time = -1;
    volatile string _error = "";

    public HostPing(string host)
    {
        if (string.IsNullOrEmpty(host)) return;
        int colon = host.LastIndexOf(':');
        _ = Send(HostNames.Resolve(colon < 0 ? host : host[..colon], 0).Host);
    }

    public bool isDone => _time >= 0;

    /// <summary>Milliseconds there and back; -1 until it is done.</summary>
    public int time => _time;

    /// <summary>Why there can be no answer; empty as long as one may come.</summary>
    public string error => _error;

    public void Dispose() => _ping.Dispose();

    async Task Send(string host)
    {
        try
        {
            var reply = await _ping.SendPingAsync(host, TimeoutMilliseconds).ConfigureAwait(false);
            if (reply.Status == IPStatus.Success) _time = (int)reply.RoundtripTime;
            else _error = reply.Status.ToString();
        }
        catch (Exception failure) when (failure is PingException or ObjectDisposedException or InvalidOperationException or ArgumentException)
        {
            // Without the right to ask by itself the platform has the program "ping" ask, which may be missing.
            _error = (failure.InnerException ?? failure).Message;
        }
    }
}
