using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Makes simulation steps at a rate of their own, and counts them and the engine's fixed steps. A delay makes slow frames on
/// purpose.
/// </summary>
public sealed class FixedRateUpdateProxy : Behaviour
{
    [Stored] int m_delay;

    double m_time;
    int m_frameCount;
    double m_autoSimulationTime;
    int m_autoSimulationFrameCount, m_autoSimulationCountPerFrame, m_autoSimulationPerFrameCounter;
    double m_manualSimulationTime;
    int m_manualSimulationFrameCount, m_manualSimulationCountPerFrame;
    readonly TimeStack m_timeStack = new();
    double m_localDeltaTime, m_localLastTime, m_localTime;

    /// <summary>Made from the engine's fixed step when none was set.</summary>
    public IUpdateRateController? updateRateController { get; set; }

    public TimeStack timeStack => m_timeStack;

    public float timestep
    {
        get => updateRateController?.timestep ?? 0;
        set
        {
            if (updateRateController != null) updateRateController.timestep = value;
        }
    }

    public void ManualFixedUpdate()
    {
        m_manualSimulationFrameCount++;
        m_manualSimulationCountPerFrame++;
        m_manualSimulationTime += timestep;
    }

    void Start() => m_localDeltaTime = Time.deltaTime;

    void Update()
    {
        var time = new TimeData { ElapsedTime = m_localTime, DeltaTime = (float)m_localDeltaTime };
        m_timeStack.SetTime(ref time);
        m_localDeltaTime = m_localTime - m_localLastTime;
        m_manualSimulationCountPerFrame = 0;
        updateRateController ??= new UpdateRateUtils.CatchUpFixedUpdateRateController(Time.fixedDeltaTime);
        while (updateRateController.ShouldUpdate(this)) ManualFixedUpdate();
        m_frameCount++;
        m_time = Time.timeAsDouble;
        m_localLastTime = m_localTime;
        m_localTime += Time.deltaTime;
        if (m_delay > 0) Thread.Sleep(m_delay);
    }

    void FixedUpdate()
    {
        m_autoSimulationTime += Time.fixedDeltaTime;
        m_autoSimulationFrameCount++;
        m_autoSimulationPerFrameCounter++;
    }

    void LateUpdate() => (m_autoSimulationCountPerFrame, m_autoSimulationPerFrameCounter) = (m_autoSimulationPerFrameCounter, 0);
}
