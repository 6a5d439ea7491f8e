using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Records of objects that the program made itself, so that pools can take them like loaded ones.</summary>
public static class PooledGameObject
{
    /// <param name="destroyer">Ends the object; without one it is destroyed.</param>
    public static HandleRef<AssetObject> New(GameObject made, string path, AssetBundleRef? bundle, Action<GameObject?>? destroyer) =>
        AssetObject.NewInstance(made, path, bundle, destroyer);
}
