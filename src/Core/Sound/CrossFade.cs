using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace UniSound;

/// <summary>Changes the music, or the ambience: the old sound fades out, and once it is silent and the clips of the new one are there, that begins.</summary>
sealed class CrossFade(UniSoundSystem system, SoundTracks tracks, RoutineRunner routines, SoundType type)
{
    const int MostFramesToLoad = 900;

    IEnumerator<float>? _routine;
    int _id;

    /// <summary>Gives the id that the new sound will have. A change that still goes on is given up.</summary>
    internal int Start(string name, bool? loop, float timeOffset, float fadeTime, bool notify)
    {
        GiveUp();
        _id = UniSoundSystemCore.GenSFXInstID();
        _routine = routines.Run(Run(name, new PlaySettings { type = type, loop = loop, time = timeOffset, reuseInstId = _id }, fadeTime, notify),
            RoutineSegment.LateUpdate);
        return _id;
    }

    /// <summary>The change that goes on; null without one.</summary>
    internal object? Pending => _routine;

    /// <summary>Whether the sound with that id was to follow: it does not begin.</summary>
    internal bool GiveUp(int id)
    {
        if (_routine == null || id != _id) return false;
        GiveUp();
        return true;
    }

    internal void GiveUp()
    {
        if (_routine != null) routines.Kill(_routine);
        _routine = null;
    }

    IEnumerator<float> Run(string name, PlaySettings settings, float fadeTime, bool notify)
    {
        int old = type == SoundType.Music ? tracks.Music : tracks.Ambient;
        while (!system.IsSoundFinished(old))
        {
            // Somebody may have begun another fade meanwhile.
            if (!system.core.IsFadeOut(type)) system.FadeTo(type, 0, fadeTime, true, notify);
            yield return 0;
        }
        for (int start = Time.frameCount; !system.WaitUntilFullyLoaded(name) && Time.frameCount - start <= MostFramesToLoad;) yield return 0;
        // What begins ends the pending change, which would be this one.
        _routine = null;
        if (tracks.PlayAndUnload(name, settings) == 0 && name.Length > 0)
            ULogFile.Shared.instance.Log(type == SoundType.Music ? "Play Music failed: {0}" : "Play ambient sound failed: {0}", name);
    }
}
