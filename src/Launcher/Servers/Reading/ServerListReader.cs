/*
 * Turns the text of a server list into a filled record. LoadFromText parses it, empties the
 * record, has ServerListTrust check where the list comes from, and then tries the login server's
 * layout before the file's. Failures are logged and end as false, not as exceptions. The other
 * methods read or write smaller pieces of JSON, and the two layout classes share some of them.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;
using ServerList = Launcher.ServerListDataHelper.Data;

namespace Launcher;

/// <summary>Reads a server list from its text, which can have either of two layouts.</summary>
public static class ServerListReader
{
    /// <summary>Fills the record from the file's layout or the login server's. True when there was at least one server.</summary>
    public static bool LoadFromText(ServerList data, string? text, long version = 0, AssetLocation location = default)
    {
        // An empty text, like one that is no JSON, is refused before Clear, so the record keeps
        // its servers.
        if (string.IsNullOrEmpty(text)) return false;
        using JsonNode.PoolScope pool = JsonNode.UsePool();
        JsonNode? root = null;
        try
        {
            if (!JsonNode.TryParse(text, out root, out string error))
                throw new FormatException($"The server list from '{location.pathOrUrl}' is refused, it is no JSON text: {error}");
            (data.location, data.version) = (location, version);
            // From here on the earlier list is gone, even if the new one is refused or fails
            // halfway.
            data.Clear();
            if (!ServerListTrust.IsTrusted(root, location)) return false;
            // The order matters: the login server's layout can decline a text, while the file's
            // reader takes whatever it is given.
            if (!LoginServerLayout.TryRead(root, data)) ServerFileLayout.Read(root, data);
            return data.Count > 0;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
        finally
        {
            // Nodes are released on each way out, so the record may keep texts from them but not
            // the nodes themselves.
            root?.Release();
        }
    }

    /// <summary>Reads {server: {language: text or lines}}.</summary>
    public static void ReadServerNotesFromJSON(JsonNode? node, ref List<ServerList.ServerNote>? serverNotes)
    {
        if (node is not { IsObject: true }) return;
        serverNotes ??= new List<ServerList.ServerNote>(node.Count);
        // A list from an earlier reading is used again, so it has to be emptied or old notes would
        // stay beside the new ones. Without an object in the node, the old notes remain.
        serverNotes.Clear();
        for (int i = 0; i < node.Count; i++)
        {
            if (node[i] is not { IsObject: true } texts) continue;
            serverNotes.Add(new ServerList.ServerNote
            {
                name = node.Names[i], localizedTexts = ReadLocalizedTexts(texts, static text => JSONArrayToString(text, "\n"), true),
            });
        }
        serverNotes.TrimExcess();
    }

    /// <summary>Members that are not named after a language are left out.</summary>
    internal static List<ServerList.LocalizedText> ReadLocalizedTexts(JsonNode node, Func<JsonNode, string> read, bool keepEmpty)
    {
        var texts = new List<ServerList.LocalizedText>(node.Count);
        for (int i = 0; i < node.Count; i++)
        {
            if (!EnumInt32<Language>.TryParse(node.Names[i], out Language language, StringComparison.OrdinalIgnoreCase)) continue;
            string text = read(node.Children[i]);
            if (keepEmpty || text.Length > 0) texts.Add(new ServerList.LocalizedText { language = language, text = text });
        }
        return texts;
    }

    /// <summary>One line for each element; "\n" spelled out in an element also ends a line.</summary>
    static string JSONArrayToString(JsonNode? node, string separator)
    {
        // A single text is returned as it is; a "\n" spelled out in it is not replaced, unlike in
        // an element of an array.
        if (node is { IsString: true }) return node.Text!;
        if (node is not ({ IsArray: true } or { IsObject: true })) return "";
        string[] lines = new string[node.Count];
        // The elements "a" and "b\nc", with the "\n" spelled out, give three lines: a, b and c.
        for (int i = 0; i < lines.Length; i++) lines[i] = TextOf(node.Children[i]).Replace("\\n", separator);
        return string.Join(separator, lines);
    }

    /// <summary>
    /// The way back from text to array: two lines give two elements, and an empty text gives one
    /// empty element.
    /// </summary>
    public static JsonNode LinesToJSONArray(string lines, string separator)
    {
        JsonNode array = JsonNode.NewArray();
        foreach (string line in lines.Split(separator)) array.Add(line);
        return array;
    }

    /// <summary>
    /// Numbers and booleans give their JSON text; null, arrays and objects give an empty one, so
    /// callers need no null check.
    /// </summary>
    internal static string TextOf(JsonNode node) => node.Text ?? (node.IsNumber || node.IsBool ? node.ToString() : "");
}
