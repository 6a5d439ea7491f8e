/*
 * Builds a SoundBanksInfo from the JSON text in one pass. Read checks the outline, adds the
 * streamed files, then the banks with their events, state groups and switch groups, and lets
 * BuildLuts make the remaining tables. The order matters, since events refer to streamed files
 * that must already be in the table. Small helpers read values leniently, giving an empty text or
 * no list for what is missing, while RequiredId rejects the whole metadata with an exception that
 * CreateFromFile turns into null.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace Morvek.Modules.AudioSystem;

/// <summary>Turns "SoundbanksInfo.json" into records and tables. All values in it are texts, numbers too.</summary>
sealed class SoundBanksReader(SoundBanksInfo info)
{
    /// <summary>GUIDs that were read for each language: an event that several banks list belongs to the first one.</summary>
    readonly HashSet<(SoundBanksInfo.Language, string)> _seen = [];

    /// <summary>Throws an <see cref="InvalidDataException"/> for a text that lists no banks, or leaves out what each record needs.</summary>
    internal static SoundBanksInfo Read(string text)
    {
        using JsonDocument document = JsonDocument.Parse(text);
        // TryGetProperty throws an InvalidOperationException on anything but an object, and
        // CreateFromFile doesn't catch that one. Checking the kinds first makes a text such as
        // "[]" end in the InvalidDataException below.
        if (document.RootElement.ValueKind != JsonValueKind.Object || !document.RootElement.TryGetProperty("SoundBanksInfo", out JsonElement root)
            || root.ValueKind != JsonValueKind.Object)
            throw new InvalidDataException("it has no object \"SoundBanksInfo\"");
        var info = new SoundBanksInfo();
        var reader = new SoundBanksReader(info);
        // Must come before the banks: FindStreamedFile searches what this loop has linked, and a
        // file not yet there would be dropped from its event.
        foreach (JsonElement file in Items(root, "StreamedFiles")) reader.AddStreamedFile(file);
        foreach (JsonElement bank in Items(root, "SoundBanks")) reader.AddBank(bank);
        // Metadata without banks counts as a failure, so Reload keeps the data it had.
        if (info.SoundBanks.Count == 0) throw new InvalidDataException("it lists no banks");
        info.BuildLuts();
        return info;
    }

    /// <summary>
    /// Appends the record at the end of its key's chain: after A, B and C with one key the table
    /// holds A, with A.next = B and B.next = C. The record must not be in a chain yet.
    /// </summary>
    internal static void Link<TKey, T>(Dictionary<TKey, T> first, TKey key, T record) where TKey : notnull where T : SoundBanksInfo.Chained<T>
    {
        // Finds or creates the entry with a single lookup. The reference is good only while the
        // dictionary isn't changed, which holds up to the assignment.
        ref T? at = ref CollectionsMarshal.GetValueRefOrAddDefault(first, key, out bool exists);
        if (!exists)
        {
            at = record;
            return;
        }
        T last = at!;
        while (last.__next != null) last = last.__next;
        last.__next = record;
    }

    void AddStreamedFile(JsonElement node)
    {
        SoundBanksInfo.Language language = LanguageOf(node);
        var file = new SoundBanksInfo.StreamedFile { Id = RequiredId(node), LanguageId = language, Language = SoundBanksInfo.ToLanguageFullName(language) };
        Link(info.StreamedFileById, file.Id, file);
        info.StreamedFiles.Add(file);
    }

    void AddBank(JsonElement node)
    {
        // The language has to be known before the lists are read, because _seen keys events and
        // switches by it.
        var bank = new SoundBanksInfo.SoundBank { Language = LanguageOf(node), ShortName = Text(node, "ShortName") };
        bank.IncludedEvents = List(node, "IncludedEvents", entry => ReadEvent(entry, bank));
        bank.StateGroups = List(node, "StateGroups", entry => ReadStateGroup(entry, bank));
        foreach (JsonElement group in Items(node, "SwitchGroups")) ReadSwitchGroup(group, bank);
        info.SoundBanks.Add(bank);
    }

    SoundBanksInfo.Event? ReadEvent(JsonElement node, SoundBanksInfo.SoundBank bank)
    {
        // The id is read before the check for repeats, so even a repeated event without one makes
        // the whole read fail.
        var read = new SoundBanksInfo.Event { GUID = Text(node, "GUID"), Id = RequiredId(node), __bank = bank };
        // List drops the null, so the event stays with the first bank of this language. The same
        // GUID in a bank of another language is kept as a variant.
        if (!_seen.Add((bank.Language, read.GUID))) return null;
        read.Name = Text(node, "Name");
        // A text that names no DurationType leaves 0, which is OneShot.
        Enum.TryParse(Text(node, "DurationType"), true, out read.DurationType);
        read.MaxAttenuation = Number(Text(node, "MaxAttenuation"));
        (read.DurationMin, read.DurationMax) = (Number(Text(node, "DurationMin")), Number(Text(node, "DurationMax")));
        read.ReferencedStreamedFiles = List(node, "ReferencedStreamedFiles", FindStreamedFile);
        read.ActionPostEvent = Ids(node, "ActionPostEvent");
        read.ActionSetState = Ids(node, "ActionSetState");
        read.IncludedMemoryFiles = List(node, "IncludedMemoryFiles", entry =>
        {
            var file = new SoundBanksInfo.MemoryFile { Id = RequiredId(entry), __bank = bank };
            // SoundDependencies indexes this table with the ids of IncludedMemoryFiles without a
            // check, so each file must be linked here.
            Link(info.MemoryFileById, file.Id, file);
            return file;
        });
        read.DefaultSwitchValue = Text(node, "DefaultSwitchValue");
        read.SwitchContainers = List(node, "SwitchContainers", entry =>
            new SoundBanksInfo.SwitchContainer { __bank = bank, SwitchValue = Text(entry, "SwitchValue"), Medias = Ids(entry, "Media") });
        return read;
    }

    /// <summary>
    /// Finds the record read from "StreamedFiles" with the same id and language. Null, which List
    /// drops, when there is no such pair.
    /// </summary>
    SoundBanksInfo.StreamedFile? FindStreamedFile(JsonElement node)
    {
        if (!TryParseId(Text(node, "Id"), out uint id)) return null;
        SoundBanksInfo.Language language = LanguageOf(node);
        SoundBanksInfo.StreamedFile? file = info.StreamedFileById.GetValueOrDefault(id);
        while (file != null && file.LanguageId != language) file = file.next;
        return file;
    }

    SoundBanksInfo.StateGroup ReadStateGroup(JsonElement node, SoundBanksInfo.SoundBank bank)
    {
        var group = new SoundBanksInfo.StateGroup { GUID = Text(node, "GUID"), __bank = bank };
        // Repeats in several banks aren't filtered here, unlike events and switches: they are
        // chained under their GUID, and the first one answers lookups.
        group.States = List(node, "States", entry =>
        {
            var state = new SoundBanksInfo.State { __group = group, Id = RequiredId(entry), Name = Text(entry, "Name"), GUID = Text(entry, "GUID") };
            Link(info.StateByGuid, state.GUID, state);
            return state;
        });
        // A group without states needs no "Id": it is returned with id 0 and an empty name, and
        // stays out of the table.
        if (group.States == null) return group;
        (group.Id, group.Name) = (RequiredId(node), Text(node, "Name"));
        Link(info.StateGroupByGuid, group.GUID, group);
        return group;
    }

    void ReadSwitchGroup(JsonElement node, SoundBanksInfo.SoundBank bank)
    {
        var group = new SoundBanksInfo.SwitchGroup { __bank = bank, Id = RequiredId(node), Name = Text(node, "Name"), GUID = Text(node, "GUID") };
        group.Switches = List(node, "Switches", entry =>
        {
            string guid = Text(entry, "GUID");
            // The set is shared with the events. A switch that an earlier bank of this language
            // has listed keeps its first group.
            if (!_seen.Add((bank.Language, guid))) return null;
            var one = new SoundBanksInfo.Switch
            {
                __group = group, GUID = guid, Id = RequiredId(entry), Name = Text(entry, "Name"), ObjectPath = Text(entry, "ObjectPath"),
            };
            Link(info.SwitchByGuid, guid, one);
            return one;
        });
    }

    /// <summary>Null for a missing or empty list. Elements that are no objects are skipped.</summary>
    static List<T>? List<T>(JsonElement node, string name, Func<JsonElement, T?> read) where T : class
    {
        if (!node.TryGetProperty(name, out JsonElement list) || list.ValueKind != JsonValueKind.Array || list.GetArrayLength() == 0) return null;
        var records = new List<T>(list.GetArrayLength());
        foreach (JsonElement entry in list.EnumerateArray())
        {
            // A null from read drops the element too, so the result can be an empty list although
            // the array had elements.
            if (entry.ValueKind == JsonValueKind.Object && read(entry) is { } record) records.Add(record);
        }
        return records;
    }

    static List<uint>? Ids(JsonElement node, string name)
    {
        List<uint>? ids = null;
        foreach (JsonElement entry in Items(node, name))
        {
            // Created at the first object, even if its id is missing; such an entry is skipped
            // rather than rejected.
            ids ??= [];
            if (TryParseId(Text(entry, "Id"), out uint id)) ids.Add(id);
        }
        return ids;
    }

    static IEnumerable<JsonElement> Items(JsonElement node, string name)
    {
        if (!node.TryGetProperty(name, out JsonElement list) || list.ValueKind != JsonValueKind.Array) yield break;
        foreach (JsonElement entry in list.EnumerateArray())
        {
            if (entry.ValueKind == JsonValueKind.Object) yield return entry;
        }
    }

    /// <summary>
    /// A value of another kind counts as missing: "Id": 12 without quotes gives "", and RequiredId
    /// then throws.
    /// </summary>
    static string Text(JsonElement node, string name) =>
        node.TryGetProperty(name, out JsonElement value) && value.ValueKind == JsonValueKind.String ? value.GetString()! : "";

    /// <summary>
    /// A missing or unknown language becomes SFX and not the NotSet of TryParse_Language, because
    /// FilePath has no path for NotSet.
    /// </summary>
    static SoundBanksInfo.Language LanguageOf(JsonElement node) =>
        SoundBanksInfo.TryParse_Language(Text(node, "Language"), out SoundBanksInfo.Language found) ? found : SoundBanksInfo.Language.SFX;

    static uint RequiredId(JsonElement node) =>
        TryParseId(Text(node, "Id"), out uint id) ? id : throw new InvalidDataException($"a record has no \"Id\": {node}");

    /// <summary>Reads all digits of the text as one number, whatever stands between them.</summary>
    internal static bool TryParseId(string text, out uint id)
    {
        id = 0;
        foreach (char c in text)
        {
            // Wraps around at 2^32 instead of failing: "4294967297" gives 1. "12-3" gives 123.
            if (char.IsAsciiDigit(c)) id = unchecked(id * 10 + (uint)(c - '0'));
        }
        // Only an empty text fails; one without digits succeeds with id 0.
        return text.Length > 0;
    }

    /// <summary>Without exponents: "1e3" is 13.</summary>
    internal static double Number(string text)
    {
        // fraction is 0 until the point and then the weight of the next digit: "1.25" goes 1, then
        // 1 + 2 * 0.1, then + 5 * 0.01. A minus anywhere negates the result, and an empty text
        // gives 0.
        double value = 0, fraction = 0;
        foreach (char c in text)
        {
            if (c == '.') fraction = 0.1;
            else if (char.IsAsciiDigit(c) && fraction == 0) value = value * 10 + (c - '0');
            else if (char.IsAsciiDigit(c)) (value, fraction) = (value + (c - '0') * fraction, fraction * 0.1);
        }
        return text.Contains('-') ? -value : value;
    }
}
