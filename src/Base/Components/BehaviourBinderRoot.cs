using Engine;

namespace Morvek.Base;

/// <summary>Lists the binders of a template, so that pools can strip them from its instances.</summary>
public class BehaviourBinderRoot : Behaviour
{
    public static bool DisableAutoRemovingInSpawnPool;

    public virtual BaseBehaviourBinder[]? GetBinders() => null;
}

public class BehaviourBinderRootData : BehaviourBinderRoot
{
    public BaseBehaviourBinder[]? m_binders;

    public override BaseBehaviourBinder[]? GetBinders() => m_binders;
}
