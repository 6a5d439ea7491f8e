using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using UniSound;

namespace Morvek.Core;

/// <summary>
/// One user's reference on an asset, released with <see cref="Delete(ref AssetReference)"/>. It holds all that has to be undone then: an instance, a
/// pending request, or a template that was kept. Pooled.
/// </summary>
public sealed class AssetReference : IRefable, IDisposable
{
    static ID64Generator s_idGen;
    static int s_disableStrongRef;

    internal ID64 _id, _asyncReqId, _deferredActionId;
    internal Type _type;
    internal string _name = "", _path = "", _sfxHandle = "";
    internal HandleRef<AssetObject> _assetRef;
    internal bool _strongRef;
    internal SpawnPool? _pool;
    internal HandleRef<PrefabPool> _prefabPool;
    int _pinRound, _instanceLocks;
    internal HandleRef<IAssetHandle> _genericAsset;
    internal string? _subAssetName;
    internal EngineObject? _subAsset;
    internal List<EngineObject>? _audioClips;
    internal SpriteManager.SpriteKey _sprite;
    Transform? _instance;
    internal int _managerId;
    internal AssetLoadOption _options;
    internal AssetLoadFlag _flags;
    object? _userData;
    Action? _endUserData;
    int _userRefCount;
    bool _isEnding;

    static AssetReference()
    {
        SimplePool<AssetReference>.CreateInstance = static () => new AssetReference();
        SimplePool<AssetReference>.DtorFunc = static reference => reference.Unload();
    }

    public enum Type { None = 0, Prefab = 1, VFX = 2, SFX = 3, Generic = 4, Scene = 5 }

    public ID64 id => _id;
    public Type type => _type;
    public AssetLoadFlag flags => _flags;
    public AssetLoadOption options => _options;
    public string path => _path;
    public string name => _type == Type.SFX ? _sfxHandle : _name;
    public string key => _type switch { Type.Prefab or Type.VFX or Type.Generic => path, Type.SFX => name, _ => "" };
    public EngineObject? subAsset => _subAsset;
    /// <summary>All clips of a sound that has several.</summary>
    public IReadOnlyList<EngineObject>? subAssets => _audioClips;
    public SpawnPool? pool => _pool;
    /// <summary>
    /// The instance of a template, or an effect that plays. Null once the effect is over, or somebody else has given the instance back: the pool may
    /// have handed it to its next user since.
    /// </summary>
    public Transform? instancedGO => _type == Type.VFX
        ? VFXManager.valid && VFXManager.sharedInstance!.Get(_managerId) is { } effect ? effect.transform : null
        : _pool == null || _pool.IsHeldBy(_instance, this) ? _instance : null;
    public AssetObject? asset => _genericAsset.refvalue?.asset.refvalue ?? _assetRef.refvalue;
    public AssetTag assetTag => _genericAsset.refvalue?.tag ?? AssetTag.None;
    public ImageInfo? imageSize => _genericAsset.refvalue?.imageSize;
    /// <summary>False also after a timeout of a sound, and once all loading was stopped.</summary>
    public bool isLoading => _asyncReqId != ID64.Zero && !AssetLoader.IsAsyncLoadingFinish(_asyncReqId)
        || DeferredActionQueue.IsAlive(_deferredActionId) == true || _genericAsset.refvalue is { isLoading: true };
    public PrefabPool? prefabPool => _prefabPool.refvalue ?? (_pool != null ? _pool.GetPrefabPoolFromInstance(instancedGO) : null);

    public bool isLoaded => _type switch
    {
        Type.Prefab or Type.VFX or Type.Generic => !_assetRef.IsNull(),
        Type.SFX => UniSoundSystem.HasInitialized(out UniSoundSystem? sounds) && sounds!.WaitUntilFullyLoaded(_sfxHandle),
        Type.Scene => SceneManager.GetSceneByPath(_path) is { isLoaded: true } scene && scene.IsValid() && scene.handle == _managerId,
        _ => false,
    };

    public ID64 GetRefID() => _id;

    public static AssetReference New(Type type)
    {
        AssetReference reference = SimplePool<AssetReference>.sharedInstance.Allocate();
        (reference._type, reference._id) = (type, s_idGen.GenerateUUID());
        return reference;
    }

    /// <summary>Undoes the load and clears the caller's variable. Does nothing for a reference that was released before; one that is just ending ends once.</summary>
    public static void Delete(ref AssetReference? reference)
    {
        if (reference is not { _type: not Type.None } ending) return;
        if (ending._isEnding)
        {
            reference = null;
            return;
        }
        ending._isEnding = true;
        try
        {
            ending.Unload();
        }
        finally
        {
            ending._isEnding = false;
        }
        // Who hears of the end may have put the next one there.
        if (reference == ending) reference = null;
        SimplePool<AssetReference>.sharedInstance.Free(ref ending!);
    }

    public static void Delete(AssetReference? reference) => Delete(ref reference);

    public void Dispose() => Unload();

    /// <summary>While a scope is open, new references don't keep their bundles open.</summary>
    public struct DisableStrongRef : IDisposable
    {
        bool _isOpen;

        public static DisableStrongRef Scope()
        {
            s_disableStrongRef++;
            return new DisableStrongRef { _isOpen = true };
        }

        public void Dispose()
        {
            if (_isOpen) s_disableStrongRef--;
            _isOpen = false;
        }
    }

    public static AssetLoadFlag FixAssetLoadFlags(AssetLoadFlag flags) => s_disableStrongRef > 0 ? flags & ~AssetLoadFlag.StrongReferences : flags;

    public AudioClip? audioClip => GetAudioClip(out _);

    /// <summary>The clip of a sound that this reference was asked for.</summary>
    public AudioClip? GetAudioClip(out DataAsset? lipsyncData)
    {
        lipsyncData = null;
        if (_type != Type.SFX || !UniSoundSystem.HasInitialized(out UniSoundSystem? sounds)) return null;
        foreach (UniSoundFX.SampleInfo sample in sounds!.GetSFXInfo(sounds.GetSFXID(_sfxHandle))?.samples ?? [])
        {
            if (sample.buffer == null || sample.buffer.GetAssetObjectWithLipsync(out HandleRef<AssetObject> lipsync) != _assetRef) continue;
            lipsyncData = lipsync.refvalue?.obj as DataAsset;
            return _assetRef.refvalue?.obj as AudioClip;
        }
        return null;
    }

    /// <summary>Finds the requested part among the objects of the asset, at the first call.</summary>
    public bool LoadSubAsset(System.Type? type)
    {
        if (_subAsset != null || type == null || string.IsNullOrEmpty(_subAssetName) || _assetRef.refvalue is not { objs: not null } record) return false;
        _subAsset = record.FindObject(_subAssetName, type);
        if (_subAsset == null) return false;
        if (type != typeof(Sprite) && _subAsset is not Sprite || !SpriteManager.valid) return true;
        SpriteManager.SpriteKey sprite = SpriteManager.sharedInstance!.GetSprite(_subAssetName, _path, assetTag == AssetTag.AtlasSprite ? 1 : 0);
        if (sprite.isEmpty) return true;
        sprite.AddRef(_subAsset);
        _sprite = sprite;
        return true;
    }

    internal void TakeInstance(Transform? instance)
    {
        _instance = instance;
        if (instance != null && _pool != null) _pool.SetHolder(instance, this);
    }

    /// <summary>The template stays as long as this reference.</summary>
    internal void Pin(PrefabPool? template)
    {
        if (template == null) return;
        template.AddStrongRef();
        (_prefabPool, _pinRound) = (template, template.strongRefRound);
    }

    /// <summary>Locks the instance, so that the pool does not reuse it. Gives the number of its locks. They end with the reference.</summary>
    public int LockPrefabPoolInstance()
    {
        if (_type != Type.Prefab || instancedGO is not { } instance || instance == null || prefabPool is not { } template) return 0;
        _prefabPool = template;
        _instanceLocks++;
        return template.LockInstance(instance);
    }

    /// <summary>A locked instance is nobody else's, even after it was given back.</summary>
    public int UnlockPrefabPoolInstance()
    {
        if (_instanceLocks == 0) return 0;
        _instanceLocks--;
        return _instance != null ? _prefabPool.refvalue?.UnlockInstance(_instance) ?? 0 : 0;
    }

    /// <summary>Users may count themselves; nothing happens at 0.</summary>
    public int IncUserRef() => ++_userRefCount;
    public int DecUserRef() => --_userRefCount;
    public int GetUserRefCount() => _userRefCount;

    /// <param name="dtor">Ends the value when the reference goes, or gets another one.</param>
    public void SetUserData<T>(T value, Action<T>? dtor)
    {
        UnloadUserData();
        (_userData, _endUserData) = (value, dtor == null ? null : () => dtor(value));
    }

    public SafeValue<T> GetUserData<T>() => _userData is T value ? value : default(SafeValue<T>);

    /// <summary>False when there was none.</summary>
    public bool UnloadUserData()
    {
        if (_userData == null && _endUserData == null) return false;
        (Action? end, _userData, _endUserData) = (_endUserData, null, null);
        Utils.PCall(end);
        return true;
    }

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
        // Handles to this reference become invalid.
        _id = default;
        if (_asyncReqId != ID64.Zero) AssetLoader.CancelAsyncLoading(ref _asyncReqId);
        EndManaged();
        GiveBackInstance();
        Unpin();
        if (_sfxHandle.Length > 0 && _strongRef && UniSoundSystem.HasInitialized(out UniSoundSystem? sounds)) sounds!.ReleaseSoundFXStrongRef(_sfxHandle);
        if (!_sprite.isEmpty) _sprite.Release();
        GiveBackGenericAsset();
        Forget();
    }

    /// <summary>Ends effects and scenes.</summary>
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
        while (_instanceLocks > 0) UnlockPrefabPoolInstance();
        if (_type == Type.Prefab && _pool != null && _pool.IsHeldBy(_instance, this)) _pool.Despawn(_instance, true, false);
        (_instance, _pool) = (null, null);
    }

    /// <summary>Where all pins were dropped since, those of now are other people's.</summary>
    void Unpin()
    {
        if (_pinRound != 0 && _prefabPool.refvalue is { } template && template.strongRefRound == _pinRound) template.ReleaseStrongRef();
        _pinRound = 0;
    }

    void GiveBackGenericAsset()
    {
        if (_genericAsset.refvalue is not { } handle) return;
        // Where the cache was emptied since, another asset has the key, and other people keep it.
        if (_strongRef && AssetManager.valid && handle.Touch()) AssetManager.sharedInstance!.SetImmortal(handle.managerKey, false);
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
