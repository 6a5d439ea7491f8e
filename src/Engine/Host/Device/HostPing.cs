using System;
using System.Net.NetworkInformation;
using System.Threading.Tasks;

namespace Engine;

/// <summary>Asks a host for a sign of life. Starts at once and never blocks; without an answer it is never done.</summary>
public sealed class HostPing : IDisposable
{
    const int TimeoutMilliseconds = 10_000;

    readonly Ping _ping = new();
    volatile int _time = -1;

    public HostPing(string host)
    {
        if (string.IsNullOrEmpty(host)) return;
        int colon = host.LastIndexOf(':');
        _ = Send(HostNames.Resolve(colon < 0 ? host : host[..colon], 0).Host);
    }

    public bool isDone => _time >= 0;

    /// <summary>Milliseconds there and back; -1 until it is done.</summary>
    public int time => _time;

    public void Dispose() => _ping.Dispose();

    async Task Send(string host)
    {
        try
        {
            var reply = await _ping.SendPingAsync(host, TimeoutMilliseconds).ConfigureAwait(false);
            if (reply.Status == IPStatus.Success) _time = (int)reply.RoundtripTime;
        }
        catch (Exception failure) when (failure is PingException or ObjectDisposedException or InvalidOperationException or ArgumentException)
        {
            // A host that cannot be reached gives no sign of life.
        }
    }
}
