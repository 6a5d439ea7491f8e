using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>Base of components that share a state which is updated once a frame, however many components there are.</summary>
public abstract class UniqueTicker<T> : Behaviour where T : UniqueTicker<T>
{
    static readonly SortedDictionary<int, T> s_instances = [];
    static int s_curFrame = -1, s_instanceIdGen;

    int _instanceId;

    protected static int frameCount => Time.frameCount;
    protected static float deltaTime => Time.deltaTime;

    /// <summary>In the order in which they were made.</summary>
    public static void Foreach(Action<T> action)
    {
        foreach (T instance in s_instances.Values) action(instance);
    }

    /// <summary>Called when the first component is created.</summary>
    protected virtual void OnStaticInitialize() { }
    /// <summary>Called when the last component is destroyed.</summary>
    protected virtual void OnStaticUninitialize() { }
    protected virtual void OnStaticUpdate() { }
    protected virtual void OnInitialize() { }
    protected virtual void OnUninitialize() { }

    void Awake()
    {
        _instanceId = s_instanceIdGen++;
        s_instances.Add(_instanceId, (T)this);
        if (s_instances.Count == 1) OnStaticInitialize();
        OnInitialize();
    }

    void Update()
    {
        if (s_curFrame == frameCount) return;
        OnStaticUpdate();
        s_curFrame = frameCount;
    }

    void OnDestroy()
    {
        OnUninitialize();
        if (!s_instances.Remove(_instanceId) || s_instances.Count > 0) return;
        OnStaticUninitialize();
        s_curFrame = -1;
    }
}
