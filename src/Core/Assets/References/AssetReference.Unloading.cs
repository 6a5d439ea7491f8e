using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

partial class AssetReference
{
    /// <summary>
    /// Undoes the load. The asset's record is not unloaded: it belongs to the pool, the effects, the sounds or the cache that the load went through,
    /// and these know who else uses it.
    /// </summary>
    public void Unload()
    {
        _userRefCount = 0;
        UnloadUserData();
        if (_type == Type.None) return;
        if (_deferredActionId != ID64.Zero) DeferredActionQueue.Cancel(ref _deferredActionId);
        // From here on, nobody finds this reference by its handle.
        _id = default;
        if (_asyncReqId != ID64.Zero) AssetLoader.CancelAsyncLoading(ref _asyncReqId);
        EndManaged();
        GiveBackInstance();
        if (_strongRef) _prefabPool.refvalue?.ReleaseStrongRef();
        if (_sfxHandle.Length > 0 && _strongRef && UniSoundSystem.HasInitialized(out UniSoundSystem? sounds)) sounds!.ReleaseSoundFXStrongRef(_sfxHandle);
        if (!_sprite.isEmpty) _sprite.Release();
        GiveBackGenericAsset();
        Forget();
    }

    /// <summary>Scenes and effects end through those who run them.</summary>
    void EndManaged()
    {
        (int id, _managerId) = (_managerId, 0);
        if (id == 0) return;
        if (_type == Type.VFX && VFXManager.valid) VFXManager.sharedInstance!.Remove(id);
        if (_type != Type.Scene || SceneManager.GetSceneByPath(_path) is not { isLoaded: true } scene || scene.handle != id) return;
        if (SceneManager.UnloadSceneAsync(scene) == null) SceneManager.UnloadScene(scene);
    }

    void GiveBackInstance()
    {
        bool isQuiet = (_options & AssetLoadOption.DisableAutoActivation) != 0;
        if (_pool != null && _instancedGOFromPool != null && _type == Type.Prefab) _pool.Despawn(_instancedGOFromPool, !isQuiet, isQuiet);
        (_instancedGOFromPool, _pool) = (null, null);
    }

    void GiveBackGenericAsset()
    {
        if (_genericAsset.refvalue is not { } handle) return;
        if (_strongRef && _path.Length > 0 && AssetManager.valid) AssetManager.sharedInstance!.SetImmortal(_path, false);
        handle.Dispose();
    }

    void Forget()
    {
        (_type, _name, _path, _sfxHandle, _strongRef) = (Type.None, "", "", "", false);
        (_assetRef, _prefabPool, _genericAsset, _sprite) = (default, default, default, default);
        (_subAssetName, _subAsset) = (null, null);
        SimpleListPool<EngineObject>.Free(ref _audioClips);
    }
}
