using System;

namespace Engine;

public static partial class SceneManager
{
    public static event Action<Scene, LoadSceneMode>? sceneLoaded;
    public static event Action<Scene>? sceneUnloaded;
    public static event Action<Scene, Scene>? activeSceneChanged;

    static SceneData? s_active;

    /// <summary>New objects go there. Before the first load it is an empty scene without a name.</summary>
    public static Scene GetActiveScene() => new(Active.Handle);

    static SceneData Active
    {
        get
        {
            if (s_active != null) return s_active;
            s_active = new SceneData("", "", -1);
            s_active.Open();
            return s_active;
        }
    }

    public static Scene GetSceneByName(string name) => throw new NotImplementedException();
    public static Scene GetSceneByPath(string path) => throw new NotImplementedException();
    public static void LoadScene(string name, LoadSceneMode mode = LoadSceneMode.Single) => throw new NotImplementedException();
    public static AsyncOperation? LoadSceneAsync(string name, LoadSceneMode mode = LoadSceneMode.Single) => throw new NotImplementedException();
    public static AsyncOperation? UnloadSceneAsync(Scene scene) => throw new NotImplementedException();
    public static bool UnloadScene(Scene scene) => throw new NotImplementedException();

    static void Raise()
    {
        sceneLoaded?.Invoke(default, default);
        sceneUnloaded?.Invoke(default);
        activeSceneChanged?.Invoke(default, default);
    }
}
