using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>
/// Spreads expensive actions over frames. An owner asks before each whether it still fits into the frame, and reports when it
/// ran; so the smoother learns what actions of that key cost.
/// </summary>
[ExecutionOrder(-2_000_000)]
public sealed class GOU_FrameActionSmoother : Behaviour
{
    const int MaxRecordNum = 256;
    const float Unlimited = 10, LeastBudget = 0.001f, MostCost = 0.05f;

    static float s_lastFrameTotalCost;
    static GOU_FrameActionSmoother? s_sharedInstance;

    readonly Queue<FrameActionQueue> _frameQueueList = new();
    readonly FrameActionCosts _costs = new(MaxRecordNum);

    /// <summary>The last frame without the actions that were smoothed, in seconds.</summary>
    public static float lastFrameTotalCost => s_lastFrameTotalCost;

    public static GOU_FrameActionSmoother Ensure()
    {
        if (s_sharedInstance != null) return s_sharedInstance;
        GOU_FrameActionSmoother? found = FindObjectOfType<GOU_FrameActionSmoother>();
        var settings = FindObjectOfType<GOU_TargetFrameRateSettings>();
        if (settings != null) found = EngineUtils.RequireComponent<GOU_FrameActionSmoother>(settings.gameObject);
        if (found == null)
        {
            var owner = new GameObject("[FrameActionSmoother]");
            owner.transform.SetParent(Root.root, false);
            found = owner.AddComponent<GOU_FrameActionSmoother>();
        }
        return s_sharedInstance = found!;
    }

    /// <summary>Seconds that this frame may spend on smoothed actions.</summary>
    public static float GetFrameBudget()
    {
        if (EngineUtils.BackgroundLoadingPriority.current == ThreadPriority.High) return Unlimited;
        float rest = MathF.Max(GamePlayerLoop.shortTermFrameInterval * 0.001f - (GamePlayerLoop.lastFrameElapsedTime - s_lastFrameTotalCost), LeastBudget);
        float usual = GamePlayerLoop.longTermFPS + (GamePlayerLoop.shortTermFPS - GamePlayerLoop.longTermFPS) * 0.75f;
        if (GamePlayerLoop.momentaryFPS < usual - usual / 8) rest *= 0.8f;
        else if (GamePlayerLoop.momentaryFPS > usual + usual / 8) rest *= 1.2f;
        return MathF.Max(rest, LeastBudget);
    }

    /// <summary>Whether the action may run now. One that queues up gets a place in a later frame; ask again each frame.</summary>
    public bool CheckExecutable(FrameActionId? action, bool queueUp)
    {
        if (action == null) return true;
        float now = Time.realtimeSinceStartup;
        if (action.creationTime < 0) (action.creationTime, action.estimatedTimeCost) = (now, _costs.Find(action.key));
        FrameActionQueue? queue = action.queue;
        if (queue != null ? Time.frameCount < queue.activeFrame : !TryEnter(action, queueUp)) return false;
        action.beginTime = now;
        return true;
    }

    /// <summary>To be called when the action has run. Null when it was never asked for, or its frame is over.</summary>
    public FrameActionId? UpdateActionTimeCost(HandleRef<FrameActionId> actionRef)
    {
        FrameActionId? action = actionRef;
        FrameActionQueue? queue = action?.queue;
        if (action == null || queue == null || action.creationTime < 0) return null;
        action.timeCost = Math.Clamp(Time.realtimeSinceStartup - action.beginTime, 0, MostCost);
        queue.totalTimeCost += action.timeCost;
        _costs.Learn(action.key, action.timeCost);
        return action;
    }

    bool TryEnter(FrameActionId action, bool queueUp)
    {
        float budget = GetFrameBudget();
        FrameActionQueue queue = queueUp ? FindPlace(action, budget) : _frameQueueList.TryPeek(out FrameActionQueue? first) ? first : AddQueue();
        if (queue.activeFrame != Time.frameCount) return false;
        // The first action of a frame always runs, or one that costs much would never.
        if (!queueUp && queue.totalTimeCost != 0 && queue.totalTimeCost + action.estimatedTimeCost >= budget) return false;
        action.queue = queue;
        queue.queue.Enqueue(action);
        queue.totalEstimatedTimeCost += action.estimatedTimeCost;
        return true;
    }

    FrameActionQueue FindPlace(FrameActionId action, float budget)
    {
        foreach (FrameActionQueue queue in _frameQueueList)
        {
            float spent = queue.activeFrame == Time.frameCount ? queue.totalTimeCost : queue.totalEstimatedTimeCost;
            if ((queue.queue.Count == 0 && queue.totalTimeCost == 0) || spent + action.estimatedTimeCost < budget) return queue;
        }
        return AddQueue();
    }

    FrameActionQueue AddQueue()
    {
        FrameActionQueue queue = FrameActionQueue.New();
        queue.activeFrame = Time.frameCount + _frameQueueList.Count;
        _frameQueueList.Enqueue(queue);
        return queue;
    }

    static float AnalyzeFrameTotalCost(FrameActionQueue queue)
    {
        float smoothed = 0;
        foreach (HandleRef<FrameActionId> action in queue.queue) smoothed += action.refvalue?.timeCost ?? 0;
        return GamePlayerLoop.lastFrameElapsedTime - smoothed;
    }

    void Awake()
    {
        if (s_sharedInstance == null) s_sharedInstance = this;
    }

    void Update()
    {
        s_lastFrameTotalCost = 0;
        while (_frameQueueList.TryPeek(out FrameActionQueue? queue) && queue.activeFrame < Time.frameCount)
        {
            if (queue.activeFrame == Time.frameCount - 1) s_lastFrameTotalCost = AnalyzeFrameTotalCost(queue);
            _frameQueueList.Dequeue();
            DisposableObjectPool<FrameActionQueue>.Free(queue);
        }
    }

    void OnDestroy()
    {
        if (ReferenceEquals(s_sharedInstance, this)) s_sharedInstance = null;
    }
}
