using System;
using System.IO;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Opens scenes, together with the bundles that they come out of. Of several that are asked for, the last one stays.</summary>
static class SceneReferenceLoads
{
    /// <summary>The number of the last request, and that of the last one whose scene has begun to open.</summary>
    static int s_lastTurn, s_openedTurn;

    internal static AssetReference? Load(string scenePath, string? sceneName, bool async, Action<AssetReference, object?>? done, object? context)
    {
        if (SceneManager.GetSceneByPath(scenePath) is { isLoaded: true } open && open.IsValid())
        {
            ULogFile.Shared.instance.LogError("Scene {0} has already been loaded.", scenePath);
            return null;
        }
        AssetReference? reference = AssetReference.New(AssetReference.Type.Scene);
        reference._name = string.IsNullOrEmpty(sceneName) ? Path.GetFileNameWithoutExtension(scenePath) : sceneName;
        (reference._path, reference._flags) = (scenePath, ReferenceLoads.Flags);
        if (async ? BeginScene(reference, done, context) : OpenScene(reference)) return reference;
        AssetReference.Delete(ref reference);
        return null;
    }

    static bool OpenScene(AssetReference reference)
    {
        HandleRef<AssetObject> bundles = ABMApi.loaded ? ABMApi.Load(reference._path, null, reference._flags) : default;
        SceneManager.LoadScene(NameOf(reference));
        if (!TakeScene(reference, bundles)) return false;
        s_openedTurn = ++s_lastTurn;
        return true;
    }

    static bool BeginScene(AssetReference reference, Action<AssetReference, object?>? done, object? context)
    {
        int turn = ++s_lastTurn;
        if (!ABMApi.loaded)
        {
            OpenSceneLater(reference, turn, default, done, context);
            return true;
        }
        ID64 request = default;
        request = ABMApi.LoadAsync(reference._path, (bundles, _) =>
        {
            if (request == ID64.Zero || reference._asyncReqId != request) return;
            reference._asyncReqId = default;
            OpenSceneLater(reference, turn, bundles, done, context);
        }, null, null, reference._flags);
        reference._asyncReqId = request;
        return request != ID64.Zero;
    }

    /// <summary>
    /// A scene that the engine refuses is answered too, and one whose bundles came so late that a later request has its scene already. It is not loaded then.
    /// </summary>
    static void OpenSceneLater(
        AssetReference reference, int turn, HandleRef<AssetObject> bundles, Action<AssetReference, object?>? done, object? context)
    {
        AsyncOperation? opening = null;
        if (turn > s_openedTurn)
        {
            opening = SceneManager.LoadSceneAsync(NameOf(reference));
            if (TakeScene(reference, bundles)) s_openedTurn = turn;
        }
        else AssetObject.Delete(ref bundles);
        ID64 id = reference._id;
        reference._deferredActionId = DeferredActionQueue.PostTask(() =>
        {
            if (reference._id != id) return true;
            if (opening is { isDone: false }) return false;
            reference._deferredActionId = default;
            Utils.PCall(() => done?.Invoke(reference, context));
            return true;
        }, type: DeferredActionQueue.UpdateType.LateUpdate);
    }

    /// <summary>The engine knows a scene by its path too, and another folder may have one of the same name.</summary>
    static string NameOf(AssetReference reference) =>
        reference._name == Path.GetFileNameWithoutExtension(reference._path) ? reference._path : reference._name;

    /// <summary>False for a scene that the engine does not know. It has a number from the call on that opens it.</summary>
    static bool TakeScene(AssetReference reference, HandleRef<AssetObject> bundles)
    {
        Scene scene = SceneManager.GetSceneByPath(reference._path);
        reference._managerId = scene.handle;
        if (reference._managerId == 0) AssetObject.Delete(ref bundles);
        else if (!bundles.IsNull()) HoldWhileOpen(bundles, scene);
        reference._assetRef = bundles;
        return reference._managerId != 0;
    }

    /// <summary>
    /// Keeps the bundles open until the scene is closed, also when the reference was released before. A scene that cannot be read never opens: its bundles
    /// go at once, so that the next load finds better ones.
    /// </summary>
    static void HoldWhileOpen(HandleRef<AssetObject> bundles, Scene scene)
    {
        bundles.refvalue!.SetOwner(AssetObject.Owner.Scope_Custom, nameof(AssetLoader.LoadScene));
        SceneManager.sceneUnloaded += LetGo;
        DeferredActionQueue.PostTask(() =>
        {
            if (!scene.IsValid()) LetGo(scene);
            return scene.isLoaded || !scene.IsValid();
        }, type: DeferredActionQueue.UpdateType.LateUpdate);

        void LetGo(Scene closed)
        {
            if (closed != scene) return;
            SceneManager.sceneUnloaded -= LetGo;
            AssetObject.Delete(ref bundles);
        }
    }
}
