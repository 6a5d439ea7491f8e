using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>
/// Drives all materials of a model, and of what hangs on it, together: it fades, dissolves, glows and takes colours. A model on which nothing is left to
/// show has its shared materials again some seconds later.
/// </summary>
public partial class BaseMaterialFSM(uint id, int capacity) : FSM<uint>(id, capacity), IMaterialFSM
{
    const int AllSlots = -1;

    /// <summary>Those of the model and of what hangs in its slots, each with its bit.</summary>
    protected List<BaseMaterialsCache>? m_allCaches;

    public List<BaseMaterialsCache>? materials => m_allCaches;

    /// <summary>Materials are changed at present.</summary>
    public bool dirty => m_allCaches != null && m_allCaches.Exists(static cache => cache != null && cache.dirty);

    public MaterialState? GetCurrentState() => m_currentState as MaterialState;
    public bool SetDefaultStateId(StateId id) => SetDefaultStateId((uint)id);
    public bool TryTransTo(uint id, object? arg) => TryTransTo((StateId)id, arg as CtrCmd);

    /// <summary>The state has been entered when this returns. The one that is there already begins anew.</summary>
    public bool TryTransTo(StateId id, CtrCmd? arg)
    {
        FinishTransition();
        if (GetCurrentState() is not { } current || !current.IsTransAble(id)) return false;
        bool isDone = current.GetId() == (uint)id;
        if (isDone) current.OnRefresh(arg);
        else
        {
            isDone = TransTo((uint)id, arg);
            FinishTransition();
        }
        CommitColorFX(0);
        return isDone;
    }

    /// <summary>Once a frame.</summary>
    public new bool Update(float dt)
    {
        bool isRunning = base.Update(dt);
        CommitColorFX(dt);
        return isRunning;
    }

    public void UpdateFSM(float dt) => Update(dt);

    public virtual void Refresh() { }

    /// <summary>Takes the caches of a model anew, and shows on them what it shows already.</summary>
    protected void Refresh(ModelInfoCache? root)
    {
        if (root != null)
        {
            m_allCaches ??= [];
            m_allCaches.Clear();
            root.FillSubsTo(m_allCaches);
        }
        RefreshCache();
    }

    public void RefreshCache()
    {
        _writtenColor = null;
        if (m_shaderGroup is { } group) SetGroup(group);
        if (m_shaderTechnique is { } technique) SetTechnique(technique);
        if (m_shaderMainFX is { } mainFX) SetMainFX(mainFX);
        if (m_shaderAddonFX is { } addon) SetAddonFX(addon, AllSlots);
        CommitKeptProps();
        GetCurrentState()?.Commit();
    }

    /// <summary>Gives the parts in the mask their shared materials back; the result is the mask of those that there are.</summary>
    public int Revert(int subMask)
    {
        StopAllColorFX();
        _writtenColor = null;
        int reverted = 0;
        foreach (BaseMaterialsCache cache in Caches(subMask))
        {
            Utils.PCall(cache.Revert);
            reverted |= cache.subIdMask;
        }
        return reverted;
    }

    /// <summary>Takes off all that was put on the model, for its next user.</summary>
    public void Reset()
    {
        if (m_currentState is { id: (uint)StateId.None } && !dirty && !HasEffect && m_props == null) return;
        if (m_shaderTechnique is Technique.Skinning) SetTechnique(Technique.None);
        (m_shaderGroup, m_shaderTechnique, m_shaderMainFX, m_shaderAddonFX, m_tintColor, m_props) = (null, null, null, null, null, null);
        (m_activedTechniqueCount, m_activedMainFXCount, m_activedAddonFXCount, m_activedAddonFXMask) = (0, 0, 0, 0);
        Revert(AllSlots);
        TryTransTo(StateId.None, null);
    }

    protected override bool OnInit(object? param)
    {
        bool isReady = base.OnInit(param);
        Update(0);
        return isReady;
    }

    protected override void OnDestroy()
    {
        m_props = null;
        Revert(AllSlots);
        m_allCaches = null;
        base.OnDestroy();
    }

    /// <summary>For a loop over the caches of some slots.</summary>
    protected SlotCaches Caches(int subMask) => new(m_allCaches, subMask);

    protected readonly struct SlotCaches(List<BaseMaterialsCache>? caches, int mask)
    {
        public Enumerator GetEnumerator() => new(caches, mask);

        public struct Enumerator(List<BaseMaterialsCache>? caches, int mask)
        {
            int _index = -1;

            public readonly BaseMaterialsCache Current => caches![_index];

            public bool MoveNext()
            {
                while (++_index < caches?.Count)
                {
                    if (caches[_index] != null && (caches[_index].subIdMask & mask) != 0) return true;
                }
                return false;
            }
        }
    }
}
