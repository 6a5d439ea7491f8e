using System;
using System.Threading;

namespace Engine;

/// <summary>A stopwatch on the host's clock: it stands still when a test holds that clock. Any thread.</summary>
public sealed class HostStopwatch
{
    readonly Lock _lock = new();
    double _elapsed;
    double _startedAt;
    bool _running;

    /// <summary>The clock of the running host; the computer's own before there is one.</summary>
    internal static IHostClock HostClock { get; set; } = new SystemClock();

    public bool IsRunning => Volatile.Read(ref _running);
    public TimeSpan Elapsed => TimeSpan.FromSeconds(Seconds);
    public long ElapsedMilliseconds => ElapsedTicks / TimeSpan.TicksPerMillisecond;
    /// <summary>In units of 100 ns.</summary>
    public long ElapsedTicks => (long)Math.Round(Seconds * TimeSpan.TicksPerSecond);

    public static HostStopwatch StartNew()
    {
        var watch = new HostStopwatch();
        watch.Start();
        return watch;
    }

    public void Start()
    {
        lock (_lock)
        {
            if (_running) return;
            _startedAt = HostClock.Now;
            _running = true;
        }
    }

    public void Stop()
    {
        lock (_lock)
        {
            _elapsed = ElapsedNow();
            _running = false;
        }
    }

    public void Reset()
    {
        lock (_lock)
        {
            _elapsed = 0;
            _running = false;
        }
    }

    double Seconds
    {
        get
        {
            lock (_lock) return ElapsedNow();
        }
    }

    double ElapsedNow() => _running ? _elapsed + HostClock.Now - _startedAt : _elapsed;
}
