using System.Collections.Generic;
using System.IO;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>One load of a scene, from the call to the last event. Loads are carried out in their order, between the callbacks of two frames.</summary>
sealed class SceneSwitch
{
    /// <summary>An empty scene that every program has; loading it closes all others.</summary>
    const string EmptyScene = "Off";

    /// <summary>How far an operation gets while its scene waits to be let in.</summary>
    const float ProgressWhenRead = 0.9f;

    static readonly List<SceneSwitch> s_pending = [];

    readonly SceneData _scene;
    readonly LoadSceneMode _mode;
    readonly SceneRequest? _request;

    SceneSwitch(SceneData scene, LoadSceneMode mode, SceneRequest? request, AsyncOperation? operation) =>
        (_scene, _mode, _request, Operation) = (scene, mode, request, operation);

    /// <summary>Null for a load that must not take longer than to the next frame.</summary>
    AsyncOperation? Operation { get; }

    bool IsDone { get; set; }

    bool IsReady
    {
        get
        {
            if (Operation == null) return true;
            Operation.progress = ProgressWhenRead * (_request?.progress ?? 1);
            return _request is not { isDone: false } && Operation.allowSceneActivation;
        }
    }

    /// <summary>False for an unknown scene. Without an operation the load does not wait for anything.</summary>
    internal static bool Add(string name, LoadSceneMode mode, AsyncOperation? operation)
    {
        if (Find(name, mode, operation) is not { } found)
        {
            Debug.LogError($"Scene '{name}' cannot be loaded: neither the program nor an open bundle has it");
            return false;
        }
        s_pending.Add(found);
        return true;
    }

    internal static void RunPending()
    {
        // What handlers ask for meanwhile waits for the next frame.
        int due = s_pending.Count;
        // One that must not wait takes those before it along, so that they keep their order.
        int forced = s_pending.FindLastIndex(load => load.Operation == null);
        for (int i = 0; i < due; i++)
        {
            if (i > forced && !s_pending[i].IsReady) break;
            SceneSwitch load = s_pending[i];
            Guard.Run(load.Run);
        }
        s_pending.RemoveAll(load => load.IsDone);
    }

    static SceneSwitch? Find(string name, LoadSceneMode mode, AsyncOperation? operation)
    {
        if (SceneCatalog.Load(name) is { } request)
            return new SceneSwitch(new SceneData(Path.GetFileNameWithoutExtension(request.Path), request.Path, request.BuildIndex), mode, request, operation);
        return name == EmptyScene ? new SceneSwitch(new SceneData(EmptyScene, $"Assets/{EmptyScene}.engine", 0), mode, null, operation) : null;
    }

    void Run()
    {
        IsDone = true;
        _request?.Finish();
        // The log says by now why a scene could not be read; the present ones stay.
        if (_request is { Document: null }) _scene.Close();
        else Switch(_request?.Document);
        Operation?.Complete();
    }

    void Switch(SceneDocument? document)
    {
        SceneData before = SceneManager.Active;
        if (_mode == LoadSceneMode.Single) Time.MarkLevelLoad();
        if (_mode == LoadSceneMode.Single) SceneManager.Replace(_scene);
        else _scene.Open();
        if (document != null) Guard.Run(() => Fill(document));
        // Its objects may have unloaded it while they woke.
        if (_scene.IsClosed) return;
        if (_mode == LoadSceneMode.Single) SceneManager.RaiseActiveChanged(before, _scene);
        SceneManager.RaiseLoaded(_scene, _mode);
    }

    void Fill(SceneDocument document)
    {
        List<GameObject> roots = document.Objects.CreateObjects();
        document.Objects.Fill(document);
        List<Transform> transforms = roots.ConvertAll(root => root.transform);
        foreach (Transform root in transforms) _scene.Add(root);
        GameObject.RefreshActivity(CollectionsMarshal.AsSpan(transforms));
    }
}
