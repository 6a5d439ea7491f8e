using Morvek.Base;

namespace ZUVovadar;

/// <summary>One run of an expensive action. Pooled: refer to it by handle.</summary>
public sealed class FrameActionId : IRefable
{
    const float NotYet = -1;

    static ID64Generator s_idGen;

    public ID64 id;
    public int key;
    /// <summary>In seconds: what the action cost before, and what it cost now.</summary>
    public float estimatedTimeCost, timeCost;
    /// <summary>When it was first asked for, and when it was admitted.</summary>
    public float creationTime = NotYet, beginTime = NotYet;
    public HandleRef<FrameActionQueue> queue;

    static FrameActionId()
    {
        SimplePool<FrameActionId>.CreateInstance = static () => new FrameActionId();
        SimplePool<FrameActionId>.DtorFunc = static action => action.Clear();
    }

    public static HandleRef<FrameActionId> New(int key)
    {
        FrameActionId action = SimplePool<FrameActionId>.sharedInstance.Allocate();
        (action.id, action.key) = (s_idGen.GenerateUUID(), key);
        return action;
    }

    public ID64 GetRefID() => id;

    void Clear()
    {
        queue.Reset();
        (id, key, estimatedTimeCost, timeCost, creationTime, beginTime) = (default, 0, 0, 0, NotYet, NotYet);
    }
}
