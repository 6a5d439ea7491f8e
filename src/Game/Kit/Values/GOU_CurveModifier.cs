using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>
/// A number that changes over time: a base value, which curves and tweens scale, lower or replace. Those of one channel run one after the other; all
/// channels run at once. The component is switched off when none is left.
/// </summary>
public sealed partial class GOU_CurveModifier : Behaviour, ISpawnable
{
    static ID32Generator s_idGen;

    /// <summary>Name of a curve in the game's settings.</summary>
    [Stored] string m_curveId = "";
    [Stored] float m_baseValue = 1;
    /// <summary>Whether the owner calls the update, in place of the engine.</summary>
    [Stored] bool m_manualUpdate;
    float? _curResult;
    AnimationCurve? _curCurve;
    string _curCurveId = "";
    TimelineWrapper? _timeline;
    readonly List<Channel> _channels = [];
    /// <summary>As the template has them, for the next user of a pooled object; null until the component wakes.</summary>
    (float baseValue, bool manualUpdate)? _own;

    public enum BlendType { Multiplicative = 0, Additive = 1, Replace = 2 }
    public enum TaskState { Normal = 0, Finished = 1, Canceled = 2, Destroied = 3 }

    readonly record struct Channel(ID32 Id, Queue<ModifierTask> Tasks);

    public float baseValue { get => m_baseValue; set => m_baseValue = value; }
    public bool manualUpdate { get => m_manualUpdate; set => m_manualUpdate = value; }
    public bool hasResult => _curResult != null;
    public float curResult => _curResult ?? m_baseValue;

    /// <summary>The curve that the component names, from the settings.</summary>
    public AnimationCurve? curCurve
    {
        get
        {
            bool isKnown = _curCurve != null && _curCurveId == m_curveId;
            if (m_curveId.Length > 0 && !isKnown && FindCurve(m_curveId) is { } found) (_curCurve, _curCurveId) = (found, m_curveId);
            return _curCurve;
        }
    }

    public float curCurveTime => curCurve is { } curve ? EndOf(curve) : 0;

    public static ID32 AllocChannelId() => s_idGen.GenerateUUID();

    public bool AddCustomCurve(string curveId, float curveScale, float totalTime) =>
        AddCustomCurveEx(curveId, curveScale, totalTime, BlendType.Multiplicative).ok;

    /// <summary>
    /// Without a name it is the component's own curve, without a time it takes as long as the curve. Gives the place of its channel; -1 and false for a curve
    /// that the settings don't have.
    /// </summary>
    public (int index, bool ok) AddCustomCurveEx(
        string curveId, float curveScale, float totalTime, BlendType blend,
        ID32? channel = null, int channelIndex = -1, ActionClosure<TaskState>? onEvent = null)
    {
        if ((string.IsNullOrEmpty(curveId) ? curCurve : FindCurve(curveId)) is not { } curve) return (-1, false);
        ModifierTask task = ModifierTask.Take(blend, onEvent);
        (task.curve, task.curveScale, task.curveTime) = (curve, curveScale, EndOf(curve));
        task.totalTime = totalTime > 0 ? totalTime : task.curveTime;
        return (Enqueue(task, channel, channelIndex), true);
    }

    public bool AddTweenCurve(TweenType easeType, float startValue, float targetValue, float totalTime) =>
        AddTweenCurveEx(easeType, startValue, targetValue, totalTime, BlendType.Multiplicative).ok;

    public (int index, bool ok) AddTweenCurveEx(
        TweenType easeType, float startValue, float targetValue, float totalTime, BlendType blend,
        ID32? channel = null, int channelIndex = -1, ActionClosure<TaskState>? onEvent = null)
    {
        ModifierTask task = ModifierTask.Take(blend, onEvent);
        (task.easeType, task.startValue, task.targetValue, task.totalTime) = (easeType, startValue, targetValue, MathF.Max(totalTime, 0.01f));
        return (Enqueue(task, channel, channelIndex), true);
    }

    public void ManualUpdate(float dt)
    {
        if (m_manualUpdate) Advance(dt);
    }

    /// <summary>Calls back every task of the channel; with notify, unfinished ones are first told that they were cancelled.</summary>
    public bool StopChannel(ID32 id, bool notify)
    {
        int place = FindChannel(id);
        if (place < 0) return false;
        Channel stopped = _channels[place];
        _channels.RemoveAt(place);
        Stop(stopped, notify);
        return true;
    }

    public void StopAll(bool notify)
    {
        // The list is emptied first: callbacks may add channels.
        using var stopped = GlobalBuffer<Channel>.Get();
        stopped.AddRange(_channels);
        _channels.Clear();
        foreach (Channel channel in stopped) Stop(channel, notify);
    }

    /// <summary>The curves of a pooled object end with its use.</summary>
    public void OnDespawned()
    {
        StopAll(true);
        if (_own is { } own) (m_baseValue, m_manualUpdate) = own;
        _curResult = null;
    }

    void Awake()
    {
        _own = (m_baseValue, m_manualUpdate);
        _timeline = TimelineWrapper.Allocate(gameObject);
        if (m_curveId.Length > 0) return;
        UConfig.Value? first = UConfig.sharedInstance?.values.Find(static value => value is { type: UConfig.Value.Type.Curve, curve: not null });
        if (first != null) (m_curveId, _curCurveId, _curCurve) = (first.key, first.key, first.curve);
    }

    void Update()
    {
        if (!m_manualUpdate) Advance(_timeline!.deltaTime);
    }

    void OnDestroy() => TimelineWrapper.Free(ref _timeline);

    void Advance(float dt)
    {
        if (_channels.Count == 0)
        {
            _curResult = null;
            enabled = false;
            return;
        }
        float value = m_baseValue;
        // Callbacks may stop channels, also this one, and add others.
        using var running = GlobalBuffer<Channel>.Get();
        running.AddRange(_channels);
        foreach (Channel channel in running)
        {
            if (channel.Tasks.TryPeek(out ModifierTask? task) && task.Update(dt, ref value) && channel.Tasks.TryDequeue(out _)) ModifierTask.Free(task);
            if (channel.Tasks.Count == 0) _channels.Remove(channel);
        }
        _curResult = value;
    }

    int Enqueue(ModifierTask task, ID32? channel, int channelIndex)
    {
        if (channel is { } id) channelIndex = FindChannel(id);
        if (channelIndex < 0)
        {
            channelIndex = _channels.Count;
            _channels.Add(new Channel(channel ?? AllocChannelId(), new Queue<ModifierTask>(2)));
        }
        _channels[channelIndex].Tasks.Enqueue(task);
        enabled = true;
        return channelIndex;
    }

    int FindChannel(ID32 id)
    {
        for (int i = 0; i < _channels.Count; i++)
        {
            if (_channels[i].Id == id) return i;
        }
        return -1;
    }

    static void Stop(in Channel channel, bool notify)
    {
        while (channel.Tasks.TryDequeue(out ModifierTask? task))
        {
            if (notify) task.Cancel();
            ModifierTask.Free(task);
        }
    }

    static AnimationCurve? FindCurve(string id) =>
        UConfig.sharedInstance?.GetValue(id, GlobalDefine.curve01) is { } found && !ReferenceEquals(found, GlobalDefine.curve01) ? found : null;

    static float EndOf(AnimationCurve curve) => curve.length > 0 ? curve[curve.length - 1].time : 0;
}
