using System.Collections.Generic;

namespace Engine;

static partial class LifeCycle
{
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
        woken.RemoveAll(component => component.Class.QuitOrder == null);
        woken.Sort((a, b) => a.Class.QuitOrder!.Value.CompareTo(b.Class.QuitOrder!.Value));
        foreach (Component component in woken) Quit(component);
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
