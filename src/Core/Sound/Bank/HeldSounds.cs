using System;
using System.Collections.Generic;

namespace UniSound;

/// <summary>
/// The sounds whose clips somebody keeps in memory, by the names that they were asked for: after a change of language a name stands for another sound.
/// </summary>
sealed class HeldSounds
{
    readonly Dictionary<string, List<UniSoundFX>> _byName = new(StringComparer.OrdinalIgnoreCase);

    internal bool Hold(string name, UniSoundFX effect, GESoundFXBank bank)
    {
        if (!bank.IncreaseFXDataImmortalCount(effect)) return false;
        if (!_byName.TryGetValue(name, out List<UniSoundFX>? held)) _byName.Add(name, held = []);
        held.Add(effect);
        return true;
    }

    /// <summary>False for a name that nobody holds. What the name stands for at present goes last: others can still play that.</summary>
    internal bool LetGo(string name, UniSoundFX? present, GESoundFXBank bank)
    {
        if (!_byName.TryGetValue(name, out List<UniSoundFX>? held)) return false;
        int first = Math.Max(0, held.FindIndex(other => other != present));
        UniSoundFX effect = held[first];
        held.RemoveAt(first);
        if (held.Count == 0) _byName.Remove(name);
        return bank.DecreaseFXDataImmortalCount(effect);
    }

    /// <summary>After all clips were unloaded and all definitions read anew.</summary>
    internal void HoldAgain(Func<string, UniSoundFX?> find, GESoundFXBank bank)
    {
        KeyValuePair<string, List<UniSoundFX>>[] former = [.. _byName];
        _byName.Clear();
        foreach ((string name, List<UniSoundFX> held) in former)
        {
            if (find(name) is not { } effect) continue;
            bank.MakeSureSoundFXIsOK(effect, false);
            foreach (UniSoundFX _ in held) Hold(name, effect, bank);
        }
    }
}
