using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Makes simulation steps at a rate of their own, and counts them and the engine's fixed steps. A delay makes slow frames on
/// purpose.
/// </summary>
public sealed class FixedRateUpdateProxy : Behaviour
{
    /// <summary>Milliseconds by which each frame is made longer.</summary>
    [Stored] int m_delay;

    // Statistics, which the game's tools read by these names.
    double m_time;
    int m_frameCount;
    double m_autoSimulationTime;
    int m_autoSimulationFrameCount, m_autoSimulationCountPerFrame, m_autoSimulationPerFrameCounter;
    double m_manualSimulationTime;
    int m_manualSimulationFrameCount, m_manualSimulationCountPerFrame;

    readonly TimeStack _timeStack = new();
    double _localDeltaTime, _localLastTime, _localTime;

    /// <summary>The controller; by default one with the engine's fixed time step.</summary>
    public IUpdateRateController? updateRateController { get; set; }

    public TimeStack timeStack => _timeStack;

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

    void Start() => _localDeltaTime = Time.deltaTime;

    void Update()
    {
        var time = new TimeData { ElapsedTime = _localTime, DeltaTime = (float)_localDeltaTime };
        _timeStack.SetTime(ref time);
        _localDeltaTime = _localTime - _localLastTime;
        m_manualSimulationCountPerFrame = 0;
        updateRateController ??= new UpdateRateUtils.CatchUpFixedUpdateRateController(Time.fixedDeltaTime);
        while (updateRateController.ShouldUpdate(this)) ManualFixedUpdate();
        m_frameCount++;
        m_time = Time.timeAsDouble;
        _localLastTime = _localTime;
        _localTime += Time.deltaTime;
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
