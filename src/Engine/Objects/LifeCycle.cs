using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine;

/// <summary>Calls the callbacks of all components, phase by phase, in execution order.</summary>
static class LifeCycle
{
    static readonly PhaseList[] s_phases = Array.ConvertAll(Phases.ToArray(), callback => new PhaseList(callback, Phases.IndexOf(callback)));

    // Enabled since the last phase began. They join the phases between two of them, so that none grows while it runs.
    static List<Component> s_waiting = [], s_joining = [];

    /// <summary>The callbacks that run every frame.</summary>
    internal static ReadOnlySpan<Callback> Phases => [Callback.FixedUpdate, Callback.Update, Callback.LateUpdate, Callback.OnGUI, Callback.OnDebugDraw];

    /// <summary>Calls Start where it is due. What is enabled meanwhile takes part from the next phase on.</summary>
    internal static void RunStarts() => Join(withStart: true);

    internal static void RunFixedUpdate() => s_phases[0].Run();
    internal static void RunUpdate() => s_phases[1].Run();
    internal static void RunLateUpdate() => s_phases[2].Run();

    internal static void RunGui()
    {
        Join(withStart: false);
        s_phases[3].Run();
    }

    internal static void RunDebugDraw()
    {
        Join(withStart: false);
        s_phases[4].Run();
    }

    internal static void Admit(Component component)
    {
        if (!component.Class.HasFrameCallbacks || component.IsWaiting) return;
        component.IsWaiting = true;
        s_waiting.Add(component);
    }

    internal static void Dismiss(Component component)
    {
        if (!component.Class.HasFrameCallbacks) return;
        foreach (PhaseList phase in s_phases) phase.Remove(component);
    }

    static void Join(bool withStart)
    {
        if (s_waiting.Count == 0) return;
        (s_waiting, s_joining) = (s_joining, s_waiting);
        ExecutionOrder.Sort(s_joining);
        foreach (Component component in s_joining)
        {
            if (withStart || component.IsStarted || component.Class[Callback.Start] == 0) Join(component);
            else s_waiting.Add(component);
        }
        s_joining.Clear();
    }

    static void Join(Component component)
    {
        component.IsWaiting = false;
        if (!component.TakesPart) return;
        if (!component.IsStarted) component.CallStart();
        // Start may have switched the component off, or off and on again: then it waits anew.
        if (!component.TakesPart || component.IsWaiting) return;
        foreach (PhaseList phase in s_phases) phase.Add(component);
    }

    /// <summary>Tells the components of active objects that the window was hidden, or got the focus, or the other way round.</summary>
    internal static void SendWindowChange(Callback callback, bool now)
    {
        List<Component> woken = FindAwake(callback);
        foreach (Component component in woken)
        {
            if (!component.IsDestroyed && component.gameObject.activeInHierarchy) component.Call(callback, now);
        }
        Scratch<Component>.Return(woken);
    }

    /// <summary>Disabled and inactive components hear of it too. Those with a quit order come last, by that order.</summary>
    internal static void SendQuit()
    {
        List<Component> woken = FindAwake(Callback.OnApplicationQuit);
        foreach (Component component in woken)
        {
            if (component.Class.QuitOrder == null) Quit(component);
        }
        woken.RemoveAll(static component => component.Class.QuitOrder == null);
        foreach (Component component in woken.OrderBy(static component => component.Class.QuitOrder)) Quit(component);
        Scratch<Component>.Return(woken);
    }

    /// <summary>Ends every object of every scene, the kept ones last.</summary>
    internal static void DestroyEverything()
    {
        foreach (SceneData scene in SceneData.Loaded.ToArray()) scene.DestroyRoots();
    }

    static void Quit(Component component)
    {
        if (!component.IsDestroyed) component.Call(Callback.OnApplicationQuit);
    }

    static List<Component> FindAwake(Callback callback)
    {
        List<Component> found = Scratch<Component>.Rent();
        foreach (SceneData scene in SceneData.Loaded)
        {
            foreach (Transform root in scene.RootSpan) root.gameObject.AddComponentsInChildrenTo(inactive: true, found);
        }
        found.RemoveAll(component => !component.IsAwake || component.Class[callback] == 0);
        ExecutionOrder.Sort(found);
        return found;
    }
}
