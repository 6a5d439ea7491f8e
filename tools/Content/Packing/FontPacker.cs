/*
 * Hands a font file on byte for byte after two checks. Pack builds a FontOutline only to see
 * whether the file can be read and drops it, then makes sure that each fallback names a known
 * asset.
 */
using System.Collections.Generic;
using System.IO;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>TrueType files as they are. Option "fallbacks": fonts, by path, that lend the characters that this one lacks.</summary>
sealed class FontPacker : IAssetPacker
{
    public IReadOnlyList<Member> Options { get; } = [Member.Parse("fallbacks list")];

    public AssetData Pack(AssetSource source)
    {
        byte[] file = source.ReadBytes();
        try
        {
            _ = new FontOutline(file);
        }
        catch (InvalidDataException failure)
        {
            throw source.Fault(1, failure.Message);
        }
        if (source.Options.TryGetProperty("fallbacks", out JsonElement fallbacks))
        {
            foreach (JsonElement fallback in fallbacks.EnumerateArray())
            {
                string path = fallback.ToString();
                if (source.Refer(path) == null) throw source.OptionFault("fallbacks", $"there is no font '{path}'");
            }
        }
        // The fallbacks have only been checked; they are not part of the packed bytes.
        return new AssetData(nameof(Font), file);
    }
}
