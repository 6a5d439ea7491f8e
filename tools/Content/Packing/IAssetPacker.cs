using System;
using System.Collections.Generic;

namespace Content;

/// <summary>
/// Turns a source file into the bytes that the engine's loader of that kind reads. To add a kind, write a class that implements this and
/// name it with its extensions in <see cref="AssetPackers"/>; the loader implements IAssetLoader in the engine.
/// </summary>
interface IAssetPacker
{
    /// <summary>What the sidecar of such a source may say besides its id. The packer would pass over anything else in silence.</summary>
    IReadOnlyList<Member> Options => [];

    /// <summary>Any thread. Faults of the source are thrown as <see cref="AssetSource.Fault"/>.</summary>
    AssetData Pack(AssetSource source);
}

/// <param name="Type">Name under which the engine finds the loader.</param>
/// <param name="Parts">Names of the objects beside the main one.</param>
sealed record AssetData(string Type, ReadOnlyMemory<byte> Bytes, params IReadOnlyList<string> Parts)
{
    /// <summary>Assets that the packer made besides, by name; their ids come from <see cref="AssetSource.CompanionId"/>.</summary>
    internal IReadOnlyDictionary<string, AssetData> Companions { get; init; } = new Dictionary<string, AssetData>();
}
