using System.Threading;

namespace Morvek.Base;

/// <summary>Notices when the main thread hangs, and writes where.</summary>
public class ThreadGuard : BehaviourSingleton<ThreadGuard>
{
    public const int PulseIntervalMS = 5000, ThreadBlockTimeLimitMS = 10000;
    const int ExitTimeoutMS = 2000, PauseMS = 1000;

    int _pause, _stuckCount, _lastMainThreadTimeStamp;
    Thread? _guardThread, _targetThread;
    readonly AutoResetEvent _pulseEvent = new(false);
    readonly ManualResetEvent _exitEvent = new(false);
    int _pulseElapsedMS, _lastTickTimeMS;

    public int lastMainThreadTimeStamp => Volatile.Read(ref _lastMainThreadTimeStamp);

    public void Tick()
    {
        int now = Utils.GetSystemTicksMS();
        if (_pulseElapsedMS >= 0) _pulseElapsedMS -= now - _lastTickTimeMS;
        else if (_targetThread is { IsAlive: true })
        {
            _pulseEvent.Set();
            _pulseElapsedMS = PulseIntervalMS;
        }
        _lastTickTimeMS = now;
    }

    protected override void OnInitialize()
    {
        _lastTickTimeMS = Utils.GetSystemTicksMS();
        if (_guardThread != null) return;
        _targetThread = Thread.CurrentThread;
        _guardThread = new Thread(Watch) { Name = nameof(ThreadGuard), IsBackground = true };
        _guardThread.Start();
    }

    protected override void OnUninitialize() => Exit();
    protected override void OnAppQuit() => Exit();

    void Start() => InvokeRepeating(nameof(Tick), 0, 1);

    internal void OnApplicationPause(bool paused)
    {
        // A sign of life, and before the other one: from now on there is the full time for the next.
        _pulseEvent.Set();
        Volatile.Write(ref _pause, paused ? 1 : 0);
    }

    void Watch()
    {
        do
        {
            if (IsStuck(ThreadBlockTimeLimitMS) && _targetThread != null) ReportStuck(Interlocked.Increment(ref _stuckCount));
        }
        while (!_exitEvent.WaitOne(PauseMS));
    }

    /// <summary>Waits for a sign of life. While the game is paused none is expected.</summary>
    internal bool IsStuck(int limitMS)
    {
        if (!_pulseEvent.WaitOne(limitMS))
        {
            if (Volatile.Read(ref _pause) != 0) return false;
            // The game may have come back in this very moment.
            if (!_pulseEvent.WaitOne(0)) return true;
        }
        Volatile.Write(ref _lastMainThreadTimeStamp, Utils.GetSystemTicksMS());
        Volatile.Write(ref _stuckCount, 0);
        return false;
    }

    internal static void ReportStuck(int count)
    {
        ULogFile.Shared.instance.Log("Main thread stuck! count = {0}", count);
        if (count <= 2) return;
        string regions = FunctionCallStack.sharedInstance.Dump(compact: false);
        if (regions.Length > 0) ULogFile.Shared.instance.Log(regions);
    }

    void Exit()
    {
        _targetThread = null;
        if (_guardThread == null) return;
        _exitEvent.Set();
        _pulseEvent.Set();
        try
        {
            if (!_guardThread.Join(ExitTimeoutMS)) ULogFile.Shared.instance.Log("Waiting fo guard thread exit timeout!");
            _guardThread = null;
        }
        catch (ThreadStateException)
        {
            // The system had no thread to give when it was to start.
        }
    }
}
