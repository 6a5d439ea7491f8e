/*
 * Holds the component that stands in for a binder and leaves the binding to subclasses, which
 * supply a hook for it. Setting a new instance destroys the one held before. The scope raises a
 * counter shared by all binders, and a subclass can test it on waking to put off its binding.
 */
using System;
using System.IO;
using Engine;
using Morvek.Base;

/// <summary>Names a component class by text, so that templates can use classes that are loaded after them.</summary>
public class BaseBehaviourBinder : Behaviour
{
    static readonly Func<object?, Component?> s_getInstance = static binder => binder is BaseBehaviourBinder known && known ? known.m_instance : null;

    /// <summary>
    /// A count rather than a flag, so scopes can nest: with two open, disposing one leaves 1, and
    /// waking binders still skip their hook.
    /// </summary>
    protected static int DisableAwakeHook;

    public string m_classOverride = "", m_assetPath = "";
    public EngineObject? m_userData;
    protected Component? m_instance;

    /// <summary>The bound component; one that was bound before is destroyed.</summary>
    public Component? instance
    {
        get => m_instance;
        set
        {
            if (m_instance != null) EngineUtils.DestroyObject(m_instance);
            m_instance = value;
        }
    }

    public static Func<object?, Component?> GetInstanceFunc() => s_getInstance;

    public static DisableAwakeHookScope EnterDisableAwakeHookScope() => new(true);

    public virtual Func<BaseBehaviourBinder, Component?>? GetInitHook() => null;
    public virtual object? GetSimpleInternalData() => null;
    public virtual void SetSimpleInternalData(object obj) { }
    public virtual void SerializeToTable(ref Dataset table) { }
    public virtual int SerializeToBin(ref BinaryWriter w) => 0;
    public virtual bool IsPrefabRootScript() => false;

    public struct DisableAwakeHookScope : IDisposable
    {
        bool _disable;

        public DisableAwakeHookScope(bool disable)
        {
            _disable = disable;
            if (disable) DisableAwakeHook++;
        }

        public void Dispose()
        {
            if (_disable) DisableAwakeHook--;
            // A second Dispose on the same variable then does nothing; a copy of the struct has
            // its own flag and would count down again.
            _disable = false;
        }
    }
}
