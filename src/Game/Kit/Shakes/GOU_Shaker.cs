using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>Plays short shakes: each a curve along an axis, or a signal that comes from a place. Their sum moves pivots, or cameras.</summary>
[ExecutionOrder(100)]
public sealed partial class GOU_Shaker : Behaviour, ISpawnable
{
    public const float DefaultShakeTime = 0.2f, DefaultShakePower = 1;

    [Stored] AnimationCurve m_defaultShakeCurve =
        new(new Keyframe(0, 0), new Keyframe(0.25f, 1), new Keyframe(0.5f, 0), new Keyframe(0.75f, -1), new Keyframe(1, 0));
    /// <summary>The objects that are moved. Without any, the shake is only told by <see cref="curResult"/>.</summary>
    public List<Output>? m_targets;
    /// <summary>Number of a curve among the shakes in the game's settings.</summary>
    public int m_shakeCurveId;
    /// <summary>The largest offset along each axis; 0 for no limit.</summary>
    public float m_maximumShake = 1;
    public float m_shakeTime = DefaultShakeTime, m_powerScale = 1, m_speedScale = 1;
    /// <summary>Whether the targets are moved here; otherwise somebody reads <see cref="curResult"/> and moves them.</summary>
    public bool m_outputToTarget = true;
    Vector3 _curResult;
    readonly List<Task> _shakeTaskList = [];
    TimelineWrapper? _timeline;

    public enum Type { Default = 0, Vertical = 0, Horizontal = 1, WorldVertical = 2, WorldHorizontal = 3, WorldDirectional = 4, Random = 5, PhysicsImpulse = 6 }

    /// <summary>A pivot, whose place below its parent is the shake.</summary>
    public struct Output
    {
        public Transform? target;
        /// <summary>The offset that the pivot has now.</summary>
        public Vector3 value;
    }

    public AnimationCurve defaultShakeCurve => m_defaultShakeCurve;
    public float defaultCurveTime => m_defaultShakeCurve.length > 0 ? m_defaultShakeCurve[m_defaultShakeCurve.length - 1].time : defaultShakeTime;
    public float defaultShakeTime => m_shakeTime >= 0 ? m_shakeTime : m_shakeTime = DefaultShakeTime;
    public float defaultShakePower => m_powerScale >= 0 ? m_powerScale : m_powerScale = DefaultShakePower;
    public Vector3 curResult => _curResult;
    public bool isPlaying => _shakeTaskList.Count > 0;

    public void Shake_Vertical() => AddSimple(Type.Vertical, null, 0);
    public void Shake_Horizontal() => AddSimple(Type.Horizontal, null, 0);
    public void Shake_World_Vertical() => AddSimple(Type.WorldVertical, null, 0);
    public void Shake_World_Horizontal() => AddSimple(Type.WorldHorizontal, null, 0);
    public void Shake_Random() => AddSimple(Type.Random, null, 0);

    /// <summary>Uses the curve of <see cref="m_shakeCurveId"/>. Gives the shake's number, as all these methods do.</summary>
    public int AddSimple(Type type, Vector3? direction, float delay)
    {
        Task task = Task.Take(this, type, m_shakeTime, delay);
        (task.Curve, task.Power, task.Direction) = (ShakeCurve.Get(m_shakeCurveId, out _), m_powerScale, direction ?? task.Direction);
        return AddTask(task);
    }

    /// <param name="frequency">Swings per second on top of the curve.</param>
    /// <param name="noiseFrequency">Kept for callers, as the next one is: there is no noise.</param>
    /// <param name="holdRatio">This and the ratios of beginning and end share the time.</param>
    /// <param name="loop">How many times it runs.</param>
    public int Shake_Custom(
        Type type, float duration, float frequency, float noiseFrequency, float noiseScale, float holdRatio,
        EaseType enterEase, float enterRatio, EaseType exitEase, float exitRatio,
        Vector3? direction = null, AnimationCurve? curve = null, float power = 0, float delay = 0, float timeoffset = 0, int loop = 0)
    {
        Task task = Task.Take(this, type, duration, delay);
        float all = MathF.Abs(holdRatio) + MathF.Abs(enterRatio) + MathF.Abs(exitRatio);
        if (all > 0) (task.EnterRatio, task.ExitRatio) = (MathF.Abs(enterRatio) / all, MathF.Abs(exitRatio) / all);
        (task.EnterEase, task.ExitEase, task.Frequency, task.Loop) = (enterEase, exitEase, MathF.Abs(frequency), loop);
        (task.Curve, task.Power, task.Direction) = (curve is { length: > 1 } ? curve : null, power > 0 ? power : m_powerScale, direction ?? task.Direction);
        task.Time = Math.Clamp(timeoffset, 0, MathF.Max(duration, 0));
        return AddTask(task);
    }

    public int Impulse(GOU_ShakeImpulseSource? source, bool directional, float magnitude)
    {
        if (source == null || source.Prewarm() is not { } signal) return 0;
        TimeEnvelope envelope = directional ? source.m_timeEnvelope.ScaleWithImpact(magnitude) : source.m_timeEnvelope;
        if (envelope.duration <= 0) return 0;
        Task task = Task.Take(this, Type.PhysicsImpulse, envelope.duration, 0);
        (task.EnterEase, task.EnterRatio) = (envelope.attackCurve, envelope.attackTime / envelope.duration);
        (task.ExitEase, task.ExitRatio) = (envelope.decayCurve, envelope.decayTime / envelope.duration);
        task.SetImpulse(source, signal, (directional ? -source.transform.forward : Vector3.down) * magnitude);
        return AddTask(task);
    }

    public bool Finish(int id)
    {
        Task? task = Find(id);
        task?.Finish();
        return task != null;
    }

    public bool SeekToTime(int id, float normalizedTime)
    {
        Task? task = Find(id);
        task?.Seek(normalizedTime);
        return task != null;
    }

    /// <summary>Ends all shakes and gives their number. Each shows its end once more before it is removed.</summary>
    public int StopAll()
    {
        int stopped = 0;
        foreach (Task task in _shakeTaskList)
        {
            if (task.HasFinished) continue;
            task.Stop();
            stopped++;
        }
        return stopped;
    }

    public void RebindTimer()
    {
        TimelineWrapper.Free(ref _timeline);
        _timeline = TimelineWrapper.Allocate(gameObject);
    }

    /// <summary>Who gets the object next does not tremble for the last one.</summary>
    public void OnDespawned()
    {
        if (!isPlaying) return;
        FreeTasks();
        Reset();
    }

    void Awake()
    {
        RebindTimer();
        Reset();
    }

    void LateUpdate()
    {
        if (_shakeTaskList.Count > 0) Tick(m_speedScale * _timeline!.deltaTime);
    }

    /// <summary>Puts the pivots back at once.</summary>
    void OnDisable()
    {
        if (isPlaying) Reset();
    }

    void OnDestroy()
    {
        FreeTasks();
        TimelineWrapper.Free(ref _timeline);
    }

    void FreeTasks()
    {
        foreach (Task task in _shakeTaskList) Task.Free(task);
        _shakeTaskList.Clear();
    }

    int AddTask(Task task)
    {
        _shakeTaskList.Add(task);
        if (_shakeTaskList.Count == 1) m_maximumShake = MathF.Abs(ShakeCurve.maxShakeAmount);
        return task.Id;
    }

    Task? Find(int id) => _shakeTaskList.Find(task => task.Id == id && !task.HasFinished);

    void Tick(float dt)
    {
        using var sums = GlobalBuffer<Vector3>.Get();
        for (int i = 0; i < _shakeTaskList.Count; i++)
        {
            Task task = _shakeTaskList[i];
            bool isOver = task.HasFinished || task.Update(dt, sums);
            if (!isOver && !task.HasFinished) continue;
            _shakeTaskList.RemoveAt(i--);
            Task.Free(task);
        }
        if (sums.Count > 0) Write(sums);
        if (_shakeTaskList.Count == 0) Reset();
    }

    void Write(List<Vector3> sums)
    {
        for (int i = 0; i < sums.Count; i++)
        {
            Vector3 offset = sums[i];
            if (m_maximumShake > 0) offset = new Vector3(Limit(offset.x), Limit(offset.y), Limit(offset.z));
            if (i == 0) _curResult = offset;
            if (i >= m_targets?.Count) return;
            if (m_targets == null) continue;
            Transform? target = m_targets[i].target;
            m_targets[i] = new Output { target = target, value = offset };
            if (m_outputToTarget && target != null) target.localPosition = offset;
        }
    }

    float Limit(float value) => Math.Clamp(value, -m_maximumShake, m_maximumShake);

    void Reset()
    {
        _curResult = Vector3.zero;
        if (!m_outputToTarget) return;
        foreach (Output output in m_targets ?? [])
        {
            if (output.target != null) EngineUtils.Reset(output.target);
        }
    }
}
