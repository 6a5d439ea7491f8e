using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// An asynchronous load from the built-in resources. With the bundle library, all callers who wait for the same of a resource share one load, and its
/// record is deleted with it unless one of them keeps it. Without the library, each caller has a load and a record of his own.
/// </summary>
sealed class BuiltinResource
{
    const int LatencyMaxTimeMS = 10000;

    /// <summary>By what they bring.</summary>
    static readonly Dictionary<(string path, Type type, bool withParts), BuiltinResource> s_pending = [];

    readonly string _path, _fullPath;
    readonly Type _type;
    readonly AssetLoadFlag _flags;
    readonly long _startTime = Utils.GetSystemTicksMS64();
    readonly bool _isShared = AssetLoader.HasPylonixAPIs();
    readonly ResourceRequest? _request;
    readonly EngineObject[]? _assets;
    /// <summary>The asset, when somebody else has loaded it synchronously meanwhile.</summary>
    EngineObject? _early;
    ThreadPriority _priority;
    int _users;
    HandleRef<AssetObject> _record;
    bool _hasRecord;

    BuiltinResource(string path, Type type, AssetLoadFlag flags, string fullPath, EnginePriority priority)
    {
        (_path, _type, _flags, _fullPath, _priority) = (path, type, flags, fullPath, priority.threadPriority);
        ABMApi.BeginLoading();
        try
        {
            if (!WithParts(flags)) AsyncOperationRecorder.Add(_request = Resources.LoadAsync(path, type), priority, hint: fullPath);
            else if ((_assets = Resources.LoadAll(path, type)).Length == 0)
                ULogFile.Shared.instance.LogError("LoadAsync->Resources.LoadAll failed: '{0}'", path);
        }
        finally
        {
            ABMApi.EndLoading();
        }
    }

    public bool isDone => _early is not null || _request is not { isDone: false };

    /// <summary>Begins a load or joins one. Each caller releases it once.</summary>
    public static BuiltinResource Request(string path, Type type, AssetLoadFlag flags, string fullPath, EnginePriority priority)
    {
        if (!s_pending.TryGetValue((path, type, WithParts(flags)), out BuiltinResource? resource))
        {
            resource = new BuiltinResource(path, type, flags, fullPath, priority);
            if (resource._isShared) s_pending.Add(resource.Key, resource);
        }
        else if (resource._priority < priority.threadPriority)
        {
            resource._priority = priority.threadPriority;
            AsyncOperationRecorder.Add(resource._request, priority, hint: fullPath);
        }
        resource._users++;
        return resource;
    }

    (string, Type, bool) Key => (_path, _type, WithParts(_flags));

    /// <summary>Called after a synchronous load: those who wait for the same asset get it without waiting longer.</summary>
    public static void Offer(string path, Type type, EngineObject asset)
    {
        if (s_pending.TryGetValue((path, type, false), out BuiltinResource? waiting)) waiting._early = asset;
    }

    /// <summary>Empty for a missing asset. Callers share one record until one of them takes it over or deletes it; the next caller gets a new one.</summary>
    public HandleRef<AssetObject> GetRecord(string? callStack)
    {
        if (_hasRecord && _record.refvalue?.IsOwnedBy(AssetObject.Owner.Scope_EngineResourcesLoader, this) == true) return _record;
        _record = (_early ?? _request?.asset) is { } asset ? AssetObject.New(asset, _path, _type, _flags, null, callStack, _fullPath)
            : _assets is { Length: > 0 } ? AssetObject.New(_assets, _path, _type, _flags, null, callStack, _fullPath) : default;
        if (_isShared) _record.refvalue?.SetOwner(AssetObject.Owner.Scope_EngineResourcesLoader, this);
        if (!_hasRecord && UDebug.enabled && Utils.GetSystemTicksMS64() - _startTime is var elapsed && elapsed > LatencyMaxTimeMS)
            ULogFile.Shared.instance.LogWarning("EngineResourceReq: latency ({0}/{1})/MS\n{2}", elapsed, LatencyMaxTimeMS, _path);
        _hasRecord = true;
        return _record;
    }

    /// <summary>Ends the caller's share. With the last one, a record without an owner is deleted.</summary>
    public void Release()
    {
        if (--_users > 0 || !_isShared) return;
        if (s_pending.GetValueOrDefault(Key) == this) s_pending.Remove(Key);
        if (_record.refvalue is not { } record || !record.IsOwnedBy(AssetObject.Owner.Scope_EngineResourcesLoader, this)) return;
        record.UnloadWeak();
        AssetObject.Delete(ref _record);
    }

    static bool WithParts(AssetLoadFlag flags) => (flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0;
}
