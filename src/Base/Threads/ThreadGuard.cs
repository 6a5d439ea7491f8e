using System.Threading;

namespace Morvek.Base;

/// <summary>Notices when the main thread hangs, and writes where.</summary>
public class ThreadGuard : BehaviourSingleton<ThreadGuard>
{
    public const int PulseIntervalMS = 5000, ThreadBlockTimeLimitMS = 10000;
    const int ExitTimeoutMS = 2000, PauseMS = 1000;

    int m_pause, m_stuckCount, m_lastMainThreadTimeStamp;
    Thread? m_guardThread, m_targetThread;
    readonly ManualResetEvent m_pulseEvent = new(false), m_exitEvent = new(false);
    int m_pulseElapsedMS, m_lastTickTimeMS;

    public int lastMainThreadTimeStamp => Volatile.Read(ref m_lastMainThreadTimeStamp);

    public void Tick()
    {
        int now = Utils.GetSystemTicksMS();
        if (m_pulseElapsedMS >= 0) m_pulseElapsedMS -= now - m_lastTickTimeMS;
        else if (m_targetThread is { IsAlive: true })
        {
            m_pulseEvent.Set();
            m_pulseElapsedMS = PulseIntervalMS;
        }
        m_lastTickTimeMS = now;
    }

    protected override void OnInitialize()
    {
        m_lastTickTimeMS = Utils.GetSystemTicksMS();
        if (m_guardThread != null) return;
        m_targetThread = Thread.CurrentThread;
        m_guardThread = new Thread(_DoWork) { Name = nameof(ThreadGuard), IsBackground = true };
        m_guardThread.Start();
    }

    protected override void OnUninitialize() => Exit();
    protected override void OnAppQuit() => Exit();

    void Start() => InvokeRepeating(nameof(Tick), 0, 1);

    void OnApplicationPause(bool paused) => Volatile.Write(ref m_pause, paused ? 1 : 0);

    void _DoWork()
    {
        do
        {
            bool hasPulse = m_pulseEvent.WaitOne(ThreadBlockTimeLimitMS);
            m_pulseEvent.Reset();
            if (hasPulse)
            {
                Volatile.Write(ref m_lastMainThreadTimeStamp, Utils.GetSystemTicksMS());
                Volatile.Write(ref m_stuckCount, 0);
            }
            else if (Volatile.Read(ref m_pause) == 0 && m_targetThread != null) ReportStuck(Interlocked.Increment(ref m_stuckCount));
        }
        while (!m_exitEvent.WaitOne(PauseMS));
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
        try
        {
            if (m_guardThread != null)
            {
                m_exitEvent.Set();
                m_pulseEvent.Set();
                if (!m_guardThread.Join(ExitTimeoutMS)) ULogFile.Shared.instance.Log("Waiting fo guard thread exit timeout!");
                m_guardThread = null;
            }
        }
        catch (ThreadStateException)
        {
        }
        m_targetThread = null;
    }
}
