using System;
using System.Collections.Generic;
using System.Threading;

namespace Engine;

/// <summary>Adds up all voices. Orders arrive under a lock that is never held while it mixes.</summary>
sealed class VoiceMixer(int rate)
{
    /// <summary>Floats per block: 5 ms of both channels.</summary>
    const int Block = 512;

    readonly Lock _lock = new();
    readonly List<AudioVoice> _joining = [];
    readonly List<AudioVoice> _voices = [];

    internal Lock Orders => _lock;

    /// <summary>To be called with the lock held.</summary>
    internal void Join(AudioVoice voice)
    {
        if (voice.IsMixed) return;
        voice.IsMixed = true;
        _joining.Add(voice);
    }

    /// <summary>Fills interleaved stereo samples; one thread at a time.</summary>
    internal void Mix(Span<float> output)
    {
        lock (_lock)
        {
            _voices.AddRange(_joining);
            _joining.Clear();
            foreach (AudioVoice voice in _voices) voice.TakeOrder();
        }
        output.Clear();
        for (int i = 0; i < output.Length; i += Block) MixBlock(output.Slice(i, Math.Min(Block, output.Length - i)));
        foreach (ref float sample in output) sample = Math.Clamp(sample, -1, 1);
    }

    void MixBlock(Span<float> output)
    {
        for (int i = _voices.Count - 1; i >= 0; i--)
        {
            AudioVoice voice = _voices[i];
            bool goesOn = voice.Cursor.Mix(voice.Current, output, rate);
            // An order whose clip still loads has not begun: the place is that of the sound before.
            if (voice.Current.Samples != null) voice.Report(voice.Cursor.Time, !goesOn);
            if (!goesOn || (voice.Current.Samples == null && voice.Cursor.IsSilent)) Leave(i);
        }
    }

    void Leave(int index)
    {
        lock (_lock) _voices[index].IsMixed = false;
        _voices[index] = _voices[^1];
        _voices.RemoveAt(_voices.Count - 1);
    }
}
