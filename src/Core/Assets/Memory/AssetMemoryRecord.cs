using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>What one asset record costs in memory. The profiler fills it, when there is one.</summary>
public sealed class AssetMemoryRecord
{
    /// <summary>Gets the path and the object of an asset.</summary>
    public static Func<string, EngineObject?, (int, Data)>? profileObjectMethod;
    /// <summary>Takes back what profiling charged; false leaves it to the record.</summary>
    public static Func<AssetMemoryRecordsManager, Data, bool>? unprofileObjectMethod;

    public Data data;

    static AssetMemoryRecord()
    {
        SimplePool<AssetMemoryRecord>.CreateInstance = static () => new AssetMemoryRecord();
        SimplePool<AssetMemoryRecord>.DtorFunc = static record => record.Release();
    }

    public struct Data
    {
        /// <summary>0: nothing was recorded.</summary>
        public short type, subtype;
        public int size;
        /// <summary>The id of the record, and the ids of its dependencies.</summary>
        public (string? key, string[]? value) s_deps;
        public nint p_deps;
    }

    public static bool profilerEnabled => profileObjectMethod != null;

    public int memoryUsedSize => data.size;

    public void Collect(string? assetPath, EngineObject? obj, EngineObject[]? objs)
    {
        (data.type, data.subtype, data.size) = (0, 0, 0);
        if (string.IsNullOrEmpty(assetPath) || obj == null && objs is not { Length: > 0 }) return;
        Data profiled = ProfileObject(assetPath, obj).data;
        if (profiled.type != 0) data = profiled;
    }

    public static (int code, Data data) ProfileObject(string assetPath, EngineObject? obj)
    {
        try
        {
            return profileObjectMethod?.Invoke(assetPath, obj) ?? (-1, default);
        }
        catch (Exception)
        {
            // An asset that can't be measured is used all the same.
            return (-1, default);
        }
    }

    /// <summary>Takes the asset's size out of the totals. False when there is no table of them.</summary>
    public bool Release()
    {
        if (data.type == 0) return true;
        if (AssetMemoryRecordsManager.valid) GiveBack(AssetMemoryRecordsManager.sharedInstance!);
        data = default;
        return AssetMemoryRecordsManager.valid;
    }

    void GiveBack(AssetMemoryRecordsManager table)
    {
        try
        {
            if (unprofileObjectMethod?.Invoke(table, data) == true) return;
            foreach (string id in data.s_deps.value ?? []) table.DecRef(id);
            table.DecRef(data.s_deps.key);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }
}
