using System;
using Engine;

/// <summary>Has its class bound when it wakes, by the hook that the game installs.</summary>
public class BehaviourBinder : BaseBehaviourBinder
{
    public static Func<BaseBehaviourBinder, Component?>? InitHook;

    public override Func<BaseBehaviourBinder, Component?>? GetInitHook() => InitHook;

    public static bool AttachBinderRoot(Transform template, bool atRoot) => false;

    void Awake()
    {
        if (enabled && DisableAwakeHook == 0) GetInitHook()?.Invoke(this);
    }
}
