using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>A loaded asset, and how many scene objects show it.</summary>
    public sealed class AssetObjectRef(HandleRef<AssetObject> asset, AssetBundleManifest.BundleInfo? bundle)
    {
        internal HandleRef<AssetObject> _asset = asset;
        /// <summary>Null for a built-in resource.</summary>
        internal readonly AssetBundleManifest.BundleInfo? _bundle = bundle;
        int _ref;

        public int refCount => _ref;

        public int AddRef() => ++_ref;
        public int DefRef() => _ref > 0 ? --_ref : _ref;

        /// <summary>Counts the scene object until it is destroyed, or until another asset is attached to it.</summary>
        public void AttachToObject(GameObject owner)
        {
            HostRuntimeUserData data = EngineUtils.RequireComponent<HostRuntimeUserData>(owner, out bool isNew)!;
            if (isNew) EngineUtils.RequireComponent<BehaviourCallback_AwakeDestroy>(owner)!.onDestroy += Detach;
            (data.m_userData as AssetObjectRef)?.DefRef();
            data.m_userData = this;
            AddRef();
        }

        static void Detach(GameObject owner)
        {
            if (!owner.TryGetComponent(out HostRuntimeUserData? data) || data!.m_userData is not AssetObjectRef asset) return;
            asset.DefRef();
            data.m_userData = null;
        }
    }
}
