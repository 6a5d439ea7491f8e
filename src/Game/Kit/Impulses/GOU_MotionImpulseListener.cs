using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>Shakes its object, or cameras, by the impulses that are given to it: each a movement that travels, fades with distance and dies away.</summary>
[ExecutionOrder(100), PlayModeSave]
public sealed partial class GOU_MotionImpulseListener : Behaviour, ISpawnable
{
    public const int MaxImpulseCount = 20;

    const int FirstCountedTag = 1, TagCount = 32;

    /// <summary>Bits of the channels whose impulses are felt.</summary>
    public int m_channelMask = -1;
    public float m_gain = 1;
    /// <summary>Whether distances are measured in x and y only.</summary>
    public bool m_use2DDistance;
    /// <summary>For the counting tags from 1 to 31: the most impulses at once; 0 for any number.</summary>
    public int[]? m_maxTaggedCounter = new int[TagCount];
    /// <summary>Objects that are moved in place of the own one. The impulses are felt at the first one.</summary>
    [NotStored] public List<Transform>? m_targets;
    Vector3 _curPositionResult;
    Quaternion _curRotationResult = Quaternion.identity;
    TimelineWrapper? _timeline;
    MotionOffset? _offset;
    readonly List<Task> _shakeTaskList = [];
    readonly TaggedCounter _tagCounter = new();

    public Vector3 curPositionResult => _curPositionResult;
    /// <summary>Degrees from 0 to 360.</summary>
    public Vector3 curRotationResult => _curRotationResult.eulerAngles;
    public Quaternion curRotation => _curRotationResult;
    public bool isPlaying => _shakeTaskList.Count > 0;
    public int count => _shakeTaskList.Count;

    /// <summary>Gives the impulse's number; 0 when it is refused, as one without amplitude is.</summary>
    /// <param name="useLocalTimer">The impulse has a timer of its own, see <see cref="SeekToTime"/>.</param>
    /// <param name="localSpace">Position and movement are in the axes of the object that is moved.</param>
    /// <param name="tag">Impulses of one tag from 1 to 31 are counted together.</param>
    public int Impulse(
        in ImpulseDefine define, Vector3 position, float magnitude, Vector3? direction, float delay, bool useLocalTimer, bool localSpace, int tag) =>
        define.amplitudeGain > 0 ? Add(define, position, magnitude, direction, delay, useLocalTimer, localSpace, tag) : 0;

    public int ImpulseAt(Transform position, bool directional, float magnitude, int tag)
    {
        if (!CheckTagCount(tag)) return 0;
        ImpulseDefine define = ImpulseDefine.Default(ImpulseDefine.SignalPreset.Default);
        return Impulse(define, position.position, magnitude, directional ? -position.forward : null, 0, false, false, tag);
    }

    /// <summary>The source's amplitude may be negative: then the object moves towards the hit.</summary>
    public int Impulse(GOU_MotionImpulseSource? source, bool directional, float magnitude, bool useLocalTimer, int tag)
    {
        if (source == null || !CheckTagCount(tag)) return 0;
        Transform place = source.transform;
        return Add(source.ToDefine(), place.position, magnitude, directional ? -place.forward : null, 0, useLocalTimer, false, tag);
    }

    public bool Finish(int id)
    {
        Task? task = _shakeTaskList.Find(known => known.Id == id);
        task?.Stop();
        return task != null;
    }

    /// <summary>For impulses with a local timer: 0 is their start, 1 their end. A paused one stays there until the next call.</summary>
    public bool SeekToTime(int id, float normalizedTime, bool pause)
    {
        Task? task = _shakeTaskList.Find(known => known.Id == id && known.UsesLocalTimer);
        task?.Seek(Math.Clamp(normalizedTime, 0, 1), pause);
        return task != null;
    }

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

    /// <summary>To be called when the object got another timeline.</summary>
    public void RebindTimer()
    {
        TimelineWrapper.Free(ref _timeline);
        _timeline = TimelineWrapper.Allocate(gameObject);
    }

    /// <summary>Who gets the object next feels none of the last one's impulses.</summary>
    public void OnDespawned()
    {
        FreeTasks();
        Reset();
    }

    void Awake() => RebindTimer();
    void OnEnable() => Reset();

    void LateUpdate()
    {
        if (_shakeTaskList.Count > 0) Tick(_timeline!.deltaTime);
    }

    void OnDisable()
    {
        if (_offset != null) _offset.TakeBack();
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

    int Add(in ImpulseDefine define, Vector3 position, float magnitude, Vector3? direction, float delay, bool useLocalTimer, bool localSpace, int tag)
    {
        if (!CheckTagCount(tag) || define.rawSignal == null || count >= MaxImpulseCount) return 0;
        Task task = Task.Take();
        task.Init(this, define, position, (direction ?? Vector3.down) * magnitude, delay, useLocalTimer, localSpace, tag);
        if (define.tag >= 0) StopReplaced(task);
        _shakeTaskList.Add(task);
        if (IsCounted(tag)) _tagCounter.Add(tag);
        return task.Id;
    }

    void Tick(float dt)
    {
        Transform place = m_targets?.Find(static target => target != null) ?? transform;
        Vector3 position = Vector3.zero;
        Quaternion rotation = Quaternion.identity;
        bool isFelt = false;
        for (int i = 0; i < _shakeTaskList.Count; i++)
        {
            Task task = _shakeTaskList[i];
            if (!task.Step(dt))
            {
                _shakeTaskList.RemoveAt(i--);
                if (IsCounted(task.CountingTag)) _tagCounter.Remove(task.CountingTag);
                Task.Free(task);
            }
            else if (task.TryGetOffset(place, out Vector3 offset, out Quaternion turn))
            {
                isFelt = true;
                position += offset;
                rotation *= turn;
            }
        }
        // An impulse that has passed this place may still travel on: meanwhile nothing is displaced here.
        if (isFelt) Apply(position * m_gain, Quaternion.SlerpUnclamped(Quaternion.identity, rotation, -m_gain));
        else Reset();
    }

    void Apply(in Vector3 position, in Quaternion rotation)
    {
        (_curPositionResult, _curRotationResult) = (position, rotation);
        if (m_targets != null) return;
        if (_offset == null) _offset = EngineUtils.RequireComponent<MotionOffset>(gameObject)!;
        _offset.Move(position, rotation);
    }

    void Reset()
    {
        if (_shakeTaskList.Count == 0) _tagCounter.ClearAll();
        (_curPositionResult, _curRotationResult) = (Vector3.zero, Quaternion.identity);
    }

    static bool IsCounted(int tag) => tag is >= FirstCountedTag and < TagCount;

    bool CheckTagCount(int tag)
    {
        int most = IsCounted(tag) && tag < m_maxTaggedCounter?.Length ? m_maxTaggedCounter[tag] : 0;
        return most <= 0 || _tagCounter.Get(tag) < most;
    }

    /// <summary>Stops older impulses near the new one that are no stronger, and would end before it or have had their time.</summary>
    void StopReplaced(Task task)
    {
        foreach (Task older in _shakeTaskList)
        {
            if (older.IsReplacedBy(task)) older.Stop();
        }
    }
}
