using System;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;

namespace Content;

/// <summary>
/// The file "NAME.import" beside a source: its stable id, by which other assets refer to it wherever it is moved, and options for its packer.
/// One without a source may name a file that a system package brings: {"package": .., "file": ..}.
/// </summary>
sealed class Sidecar
{
    internal const string Extension = ".import";

    /// <summary>What every sidecar may say. The packer of its source adds its options.</summary>
    static readonly Member[] s_members = Array.ConvertAll(["id text", "package text", "file text"], Member.Parse);

    static readonly JsonDocumentOptions s_reading = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    /// <summary>Takes the place of a sidecar that cannot be read, once its fault is reported.</summary>
    internal static readonly Sidecar Faulty = new("", JsonDocument.Parse("{}").RootElement);

    Sidecar(string id, JsonElement options) => (Id, Options) = (id, options);

    internal string Id { get; }

    internal JsonElement Options { get; }

    /// <summary>For an atlas, the folder of the pictures that it is made of.</summary>
    internal string? AtlasFolder => Options.TryGetProperty("atlas", out var folder) ? ComposedName.Of(folder.GetString()!) : null;

    internal static Sidecar Read(string file)
    {
        try
        {
            byte[] content = AssetSource.WithoutMark(File.ReadAllBytes(file));
            using var document = JsonDocument.Parse(content, s_reading);
            var root = document.RootElement.Clone();
            if (!root.TryGetProperty("id", out var id) || id.GetString() is not { Length: > 0 } text) throw new ContentException(file, 1, "\"id\" is missing");
            if (!IsId(text)) throw new ContentException(file, 1, $"the id '{text}' may have letters, digits, '.', '-' and '_' only");
            Member[] known = [.. s_members, .. AssetPackers.TryFind(file[..^Extension.Length])?.Options ?? []];
            if (Member.FindFault(root, known) is var (word, fault)) throw new ContentException(file, ContentException.LineOf(content, word), fault);
            return new Sidecar(text, root);
        }
        catch (Exception failure) when (failure is JsonException or InvalidOperationException)
        {
            throw new ContentException(file, ContentException.LineOf(failure), failure.Message);
        }
    }

    /// <summary>An id is also the name of a file in the cache, so only letters, digits and a few signs may be in it.</summary>
    static bool IsId(string text) => text[0] != '.' && text.All(static letter => char.IsAsciiLetterOrDigit(letter) || letter is '.' or '-' or '_');

    /// <summary>Writes the sidecar of a new source. Its id comes from the path, so that two people who add the same file get the same id.</summary>
    internal static Sidecar Create(string file, string path, Predicate<string> isTaken)
    {
        string id = "";
        for (int i = 0; id == "" || isTaken(id); i++)
            id = Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(i == 0 ? path : $"{path}#{i}")).AsSpan(0, 8));
        File.WriteAllText(file, $"{{\"id\": \"{id}\"}}\n");
        return Read(file);
    }
}
