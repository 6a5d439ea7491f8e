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

    double _time;
    int _frameCount;
    double _autoSimulationTime;
    int _autoSimulationFrameCount, _autoSimulationCountPerFrame, _autoSimulationPerFrameCounter;
    double _manualSimulationTime;
    int _manualSimulationFrameCount, _manualSimulationCountPerFrame;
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
        _manualSimulationFrameCount++;
        _manualSimulationCountPerFrame++;
        _manualSimulationTime += timestep;
    }

    void Start() => _localDeltaTime = Time.deltaTime;

    void Update()
    {
        var time = new TimeData { ElapsedTime = _localTime, DeltaTime = (float)_localDeltaTime };
        _timeStack.SetTime(ref time);
        _localDeltaTime = _localTime - _localLastTime;
        _manualSimulationCountPerFrame = 0;
        updateRateController ??= new UpdateRateUtils.CatchUpFixedUpdateRateController(Time.fixedDeltaTime);
        while (updateRateController.ShouldUpdate(this)) ManualFixedUpdate();
        _frameCount++;
        _time = Time.timeAsDouble;
        _localLastTime = _localTime;
        _localTime += Time.deltaTime;
        if (m_delay > 0) Thread.Sleep(m_delay);
    }

    void FixedUpdate()
    {
        _autoSimulationTime += Time.fixedDeltaTime;
        _autoSimulationFrameCount++;
        _autoSimulationPerFrameCounter++;
    }

    void LateUpdate() => (_autoSimulationCountPerFrame, _autoSimulationPerFrameCounter) = (_autoSimulationPerFrameCounter, 0);
}
