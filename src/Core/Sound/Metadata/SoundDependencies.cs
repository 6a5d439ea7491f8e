/*
 * Gathers the bank names and streamed files that an event needs. Collect takes event names from a
 * stack and passes each variant in a wanted language to the inner Collect, which resolves its ids
 * and GUIDs through the tables of SoundBanksInfo and stacks the events it posts. GetDependencies
 * creates the walk, reads Banks and Files, and disposes it. What can't be resolved goes to Ensure,
 * and the walk goes on if that returns.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Modules.AudioSystem;

/// <summary>Walks from an event to all that it uses: its banks, streamed files, switches and states, and the events that it posts.</summary>
readonly struct SoundDependencies(SoundBanksInfo info, SoundBanksInfo.LanguageMask mask) : IDisposable
{
    readonly GlobalBuffer<string> _pending = GlobalBuffer<string>.Get();
    /// <summary>
    /// Names that were ever stacked, so that events which post each other don't keep the loop
    /// running.
    /// </summary>
    readonly GlobalHashSet<string> _seen = GlobalHashSet<string>.Get();

    /// <summary>In the order in which they were met, each once.</summary>
    internal GlobalBuffer<string> Banks { get; } = GlobalBuffer<string>.Get();
    internal GlobalBuffer<SoundBanksInfo.StreamedFile> Files { get; } = GlobalBuffer<SoundBanksInfo.StreamedFile>.Get();

    public void Dispose()
    {
        _pending.Dispose();
        _seen.Dispose();
        Banks.Dispose();
        Files.Dispose();
    }

    internal void Collect(string eventName)
    {
        Await(eventName);
        while (_pending.Count > 0)
        {
            string name = _pending[^1];
            _pending.RemoveAt(_pending.Count - 1);
            SoundBanksInfo.Event? one = info.FirstEvent(name);
            Ensure(one != null, "Event '{0}' not found.", name);
            for (; one != null; one = one.next)
            {
                // Files without a language are always needed.
                if (one.language < SoundBanksInfo.Language.CHS || SoundBanksInfo.CheckLanguageMask(one.language, mask, true)) Collect(one);
            }
        }
    }

    void Collect(SoundBanksInfo.Event one)
    {
        AddSwitch(one.DefaultSwitchValue, "DefaultSwitchValue = {0}");
        foreach (SoundBanksInfo.SwitchContainer container in one.SwitchContainers ?? [])
        {
            AddSwitch(container.SwitchValue, "SwitchValue = {0}");
            foreach (uint media in container.Medias ?? []) AddMedia(media);
        }
        foreach (uint id in one.ActionPostEvent ?? []) Ensure(info.FindEvent(id) is { } posted && Await(posted.Name), "ActionPostEvent = {0}", id);
        foreach (uint id in one.ActionSetState ?? []) Ensure(Add(info.FindState(id)?.bank), "ActionSetState = {0}", id);
        // Replaces the variant by the first file of its chain, which GetDependencies needs to
        // reach all languages. The entry exists, since FindStreamedFile took the file from this
        // table.
        foreach (SoundBanksInfo.StreamedFile file in one.ReferencedStreamedFiles ?? []) Add(info.StreamedFileById[file.Id]);
        foreach (SoundBanksInfo.MemoryFile file in one.IncludedMemoryFiles ?? []) Add(info.MemoryFileById[file.Id].bank);
        Add(one.bank);
    }

    bool Await(string name)
    {
        if (!_seen.Add(name)) return false;
        _pending.Add(name);
        return true;
    }

    void AddSwitch(string guid, string message)
    {
        // An empty text means that the event names no switch, which is no error.
        if (guid.Length == 0) return;
        SoundBanksInfo.SoundBank? bank =
            info.SwitchByGuid.TryGetValue(guid, out SoundBanksInfo.Switch? found) ? found.group?.bank : info.StateByGuid.GetValueOrDefault(guid)?.bank;
        Ensure(Add(bank), message, guid);
    }

    /// <summary>
    /// Streamed files go first; an id found there adds no bank.
    /// </summary>
    void AddMedia(uint id)
    {
        if (info.StreamedFileById.TryGetValue(id, out SoundBanksInfo.StreamedFile? streamed)) Add(streamed);
        else Ensure(Add(info.MemoryFileById.GetValueOrDefault(id)?.bank), "Media = {0}", id);
    }

    /// <summary>
    /// Compares names, since one name covers a bank in all languages. True also for a bank already
    /// listed: the result tells whether there was a bank at all.
    /// </summary>
    bool Add(SoundBanksInfo.SoundBank? bank)
    {
        if (bank != null && !Banks.Contains(bank.ShortName)) Banks.Add(bank.ShortName);
        return bank != null;
    }

    void Add(SoundBanksInfo.StreamedFile file)
    {
        // Compares references, which works because callers pass the first file of a chain.
        if (!Files.Contains(file)) Files.Add(file);
    }

    internal static void Ensure<T>(bool holds, string message, T argument)
    {
        // The message is formatted only on failure, so checks that hold cost no text.
        if (!holds) UDebug.Ensure(false, string.Format(message, argument), nameof(SoundBanksInfo.GetDependencies));
    }
}
