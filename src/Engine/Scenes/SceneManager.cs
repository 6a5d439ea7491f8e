using System;

namespace Engine;

/// <summary>Loads and unloads scenes. Handlers of its events that fail are logged and keep no other from running.</summary>
public static class SceneManager
{
    /// <summary>The objects have woken. What a handler makes belongs to the new scene if that is the active one.</summary>
    public static event Action<Scene, LoadSceneMode>? sceneLoaded;
    public static event Action<Scene>? sceneUnloaded;
    /// <summary>The scene before, then the present one.</summary>
    public static event Action<Scene, Scene>? activeSceneChanged;

    static SceneData? s_active;

    /// <summary>New objects go there. Before the first load it is an empty scene without a name.</summary>
    public static Scene GetActiveScene() => new(Active.Handle);

    internal static SceneData Active
    {
        get
        {
            if (s_active != null) return s_active;
            s_active = new SceneData("", "", -1);
            s_active.Open();
            return s_active;
        }
    }

    /// <summary>Also a scene that is still to be loaded. Of several the newest; an invalid one when there is none.</summary>
    public static Scene GetSceneByName(string name) => new(SceneData.Find(scene => scene.Name.Equals(name, StringComparison.OrdinalIgnoreCase))?.Handle ?? 0);

    public static Scene GetSceneByPath(string path) => new(SceneData.Find(scene => scene.Path.Equals(path, StringComparison.OrdinalIgnoreCase))?.Handle ?? 0);

    /// <summary>The scene is valid at once; it replaces the others, or joins them, in the early part of the next frame.</summary>
    public static void LoadScene(string name, LoadSceneMode mode = LoadSceneMode.Single) => SceneSwitch.Add(name, mode, null);

    /// <summary>Done once the objects have woken; null for an unknown scene.</summary>
    public static AsyncOperation? LoadSceneAsync(string name, LoadSceneMode mode = LoadSceneMode.Single)
    {
        var operation = new AsyncOperation();
        return SceneSwitch.Add(name, mode, operation) ? operation : null;
    }

    /// <summary>Null for a scene that is not loaded, and for the last one.</summary>
    public static AsyncOperation? UnloadSceneAsync(Scene scene)
    {
        if (!CanUnload(scene)) return null;
        var operation = new AsyncOperation();
        MainThread.Post(() =>
        {
            UnloadScene(scene);
            operation.Complete();
        });
        return operation;
    }

    /// <summary>At once; false for a scene that is not loaded, and for the last one.</summary>
    public static bool UnloadScene(Scene scene)
    {
        if (!CanUnload(scene)) return false;
        SceneData data = scene.Data!;
        Close(data);
        if (data != s_active) return true;
        s_active = FindOther(data)!;
        s_active.Adopt(data);
        RaiseActiveChanged(data, s_active);
        return true;
    }

    /// <summary>Ends the objects of a scene, then the scene.</summary>
    static void Close(SceneData scene)
    {
        if (scene.IsEnding) return;
        scene.IsEnding = true;
        scene.DestroyRoots();
        scene.Close();
        Listeners.Call(sceneUnloaded, new Scene(scene.Handle));
    }

    /// <summary>Puts a new scene in the place of all others but the kept one.</summary>
    internal static void Replace(SceneData scene)
    {
        SceneData[] old = SceneData.Loaded[..^1].ToArray();
        foreach (SceneData closing in old) Close(closing);
        s_active = scene;
        scene.Open();
        foreach (SceneData closed in old) scene.Adopt(closed);
    }

    internal static void RaiseActiveChanged(SceneData before, SceneData now) =>
        Listeners.Call(activeSceneChanged, new Scene(before.Handle), new Scene(now.Handle));

    internal static void RaiseLoaded(SceneData scene, LoadSceneMode mode) => Listeners.Call(sceneLoaded, new Scene(scene.Handle), mode);

    static bool CanUnload(Scene scene) => scene.Data is { IsLoaded: true, IsEnding: false } data && data != SceneData.Kept && FindOther(data) != null;

    /// <summary>The newest scene that stays when this one goes. The kept one is always there and does not count.</summary>
    static SceneData? FindOther(SceneData leaving)
    {
        for (int i = SceneData.Loaded.Length - 2; i >= 0; i--)
        {
            if (SceneData.Loaded[i] is { IsEnding: false } other && other != leaving) return other;
        }
        return null;
    }
}
