using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

partial class AssetObject
{
    /// <summary>What <see cref="Backup.ctor"/> put in the place of a record's objects.</summary>
    public struct Backup
    {
        public static Func<EngineObject?, EngineObject[]?, Backup>? ctor;
        public static Action_ByRef<Backup>? dtor;

        /// <summary>0: nothing was replaced.</summary>
        public int flags;
        public EngineObject? obj, srcObj;
        public EngineObject[]? objs, srcObjs;
    }

    public delegate bool UnloadAssetHook(EngineObject? obj, EngineObject[]? objs, ref Backup backup, bool deep);

    /// <summary>Takes the place of freeing the objects; false lets that happen.</summary>
    public static UnloadAssetHook? unloadAssetHook;

    /// <summary>Gives back the bundle but leaves the objects alone, which somebody may still show.</summary>
    public void UnloadWeak() => UnloadInternal(false);

    /// <summary>The objects outlive this record.</summary>
    public void Discard() => m_discarded = true;

    /// <summary>Gives back all that the record holds. Its handles live on until it is deleted.</summary>
    /// <param name="deep">Frees the memory of the objects.</param>
    public void UnloadInternal(bool deep)
    {
        if (m_id == ID64.Zero) return;
        (Action<object?>? onDestroy, object? context) = m_dtor;
        m_dtor = default;
        Utils.PCall(onDestroy, context);
        if (!IsUnloadedByHook(deep) && deep) Utils.PCall(FreeObjects);
        try
        {
            Backup.dtor?.Invoke(ref m_backup);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        (m_obj, m_objs, m_backup, m_objName, m_names) = (null, null, default, null, null);
        Utils.PCall(GiveBackBundles);
        SimplePool<AssetMemoryRecord>.sharedInstance.Free(ref m_memoryRecord);
    }

    bool IsUnloadedByHook(bool deep)
    {
        try
        {
            return unloadAssetHook?.Invoke(m_obj, m_objs, ref m_backup, deep) ?? false;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }

    /// <summary>Templates and data stay: what was made from them shares their parts.</summary>
    void FreeObjects()
    {
        if (m_objs == null)
        {
            if (m_obj is not (GameObject or DataAsset)) Resources.UnloadAsset(m_obj);
            return;
        }
        using GlobalHashSet<Texture> textures = GlobalHashSet<Texture>.Get();
        foreach (EngineObject asset in m_objs)
        {
            if (asset == null || asset is GameObject or DataAsset) continue;
            if (asset is Sprite { texture: { } texture } && texture != null) textures.Add(texture);
            Resources.UnloadAsset(asset);
        }
        foreach (Texture texture in textures) Resources.UnloadAsset(texture);
    }

    /// <summary>A cache that was closed meanwhile has forgotten its references; a new one must not be asked to give them back.</summary>
    void GiveBackBundles()
    {
        if (m_ref.hash != 0 && !m_ref.owner.IsNull())
        {
            ABMApi.FP_UnrefBundle giveBack = m_ref.vtable?.decRef ?? ABMApi.UnrefBundle;
            giveBack(m_ref.guid, m_ref.depGuids, (int)m_ref.flags, m_ref.depFlags, m_ref.hash, m_loadPath);
        }
        m_ref.Reset();
    }
}
