using System;
using System.IO;

namespace Engine;

/// <summary>An open bundle file. Data that cannot be read gives null, never an exception.</summary>
public sealed partial class AssetBundle : EngineObject
{
    public static AssetBundle? LoadFromFile(string path, long offset = 0, uint checksum = 0) => throw new NotImplementedException();
    public static AssetBundle? LoadFromMemory(ReadOnlySpan<byte> data) => throw new NotImplementedException();
    public static AssetBundle? LoadFromStream(Stream stream) => throw new NotImplementedException();
    public static AssetBundleCreateRequest LoadFromFileAsync(string path, long offset = 0, uint checksum = 0) => throw new NotImplementedException();
    public static AssetBundleCreateRequest LoadFromMemoryAsync(ReadOnlySpan<byte> data) => throw new NotImplementedException();
    public static AssetBundleCreateRequest LoadFromStreamAsync(Stream stream) => throw new NotImplementedException();
    public static AssetBundle[] All => throw new NotImplementedException();
    public static void UnloadAll(bool withObjects) => throw new NotImplementedException();

    public EngineObject? LoadAsset(string path, Type? type = null) => throw new NotImplementedException();
    public EngineObject[] LoadAssetWithSubAssets(string path, Type? type = null) => throw new NotImplementedException();
    public AssetBundleRequest LoadAssetAsync(string path, Type? type = null) => throw new NotImplementedException();
    public AssetBundleRequest LoadAssetWithSubAssetsAsync(string path, Type? type = null) => throw new NotImplementedException();
    public string[] GetAllAssetNames() => throw new NotImplementedException();
    public void Unload(bool withObjects) => throw new NotImplementedException();
}

public partial class AssetBundleCreateRequest : AsyncOperation
{
    public virtual AssetBundle? assetBundle { get; internal set; }
}

public partial class AssetBundleRequest : AsyncOperation
{
    public virtual EngineObject? asset { get; internal set; }
    public virtual EngineObject[] allAssets { get; internal set; } = [];
}
