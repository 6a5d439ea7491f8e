/*
 * Runs random steps against the sound system and looks for contradictions between what listeners
 * were told and what the system says. RandomSteps gets a maker of steps and Play, which returns
 * null for a good run or a text that names the fault. Play clears up with Begin, carries out each
 * step with Do, checks the sounds asked for so far, and ends with Settle. Listeners call Do as
 * well, from inside the sound system, and _isOver keeps them from it while a run is cleared up or
 * settled.
 */
using System;
using System.Collections.Generic;
using UniSound;

namespace Morvek.Tests.Sound;

/// <summary>
/// Sounds that are started, faded, paused and stopped at random, also by those who listen to them. Each is heard to begin and to end once, none
/// is left over, and the next one is heard.
/// </summary>
public sealed class SoundDisorderTests : IDisposable
{
    /// <summary>
    /// Pass has to stay the last: the draw for Then leaves out the last value, because a listener
    /// that let time pass would step the sound system from within its own callback.
    /// </summary>
    enum Deed
    {
        Play, Loop, Speak, Music, CrossFade, Later, Stop, StopMusic, FadeOut, FadeMusic, FadeEffects, Pause, Resume, Volume, StopAll, PauseAll, ResumeAll, Pass,
    }

    /// <param name="Do">What.</param>
    /// <param name="Which">The sound that it is done to, counted from the latest; or how much.</param>
    /// <param name="When">The news at which the listener of a sound does more.</param>
    /// <param name="Then">What it does.</param>
    readonly record struct Step(Deed Do, int Which, SFXCallbackMsgType When, Deed Then);

    /// <summary>What one listener heard.</summary>
    sealed class Heard
    {
        internal int Id, Starts, Stops;
        internal bool IsFading;
    }

    /// <summary>
    /// In the order of asking, the latest last. Music begun by CrossFade is not in it.
    /// </summary>
    readonly List<Heard> _asked = [];
    readonly SoundStage _stage = new();
    /// <summary>
    /// The first fault of a run; ??= keeps later ones from covering it.
    /// </summary>
    string? _fault;
    bool _isOver;

    UniSoundSystem Sound => _stage.System;

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Listeners_may_do_anything()
    {
        _stage.Define("Bell", SoundType.Normal, ("bell.wav", 0.7f));
        _stage.Define("Hum", SoundType.Normal, ("hum.wav", 60));
        _stage.Define("Line", SoundType.Speech, ("line.wav", 1));
        foreach (string song in (string[])["Song", "Tune"]) _stage.Define(song, SoundType.Music, ($"{song}.wav", 60));

        Deed[] deeds = Enum.GetValues<Deed>();
        RandomSteps.Check(150, 25, random => new Step(
            deeds[random.Next(deeds.Length)], random.Next(4), (SFXCallbackMsgType)random.Next((int)SFXCallbackMsgType.Start, (int)SFXCallbackMsgType.Error),
            deeds[random.Next(deeds.Length - 1)]), Play);
    }

    string? Play(IReadOnlyList<Step> steps)
    {
        Begin();
        foreach (Step step in steps)
        {
            Do(step.Do, step.Which, step);
            foreach (Heard sound in _asked) Check(sound);
            if (_fault != null) return $"{_fault} after {step}";
        }
        return Settle() ?? _fault;
    }

    /// <summary>Whatever the game before has left over goes.</summary>
    void Begin()
    {
        _isOver = true;
        // What still begins while the first round passes is stopped by the second.
        for (int i = 0; i < 2; i++)
        {
            Sound.StopAll(false, null, 0);
            Pass(1.5f);
        }
        foreach (SoundType type in (SoundType[])[SoundType.Normal, SoundType.Music]) Sound.SetGlobalVolume(type, 0.7f);
        // Cleared only now, since the stops above still report to the listeners of the run before.
        _asked.Clear();
        (_fault, _isOver) = (null, false);
    }

    void Pass(float seconds)
    {
        // Zero or less takes no step; rounding of the float may add one.
        for (; seconds > 0; seconds -= 0.1f) _stage.Step(0.1f);
    }

    void Do(Deed deed, int which, Step? then)
    {
        // Null when fewer sounds were asked for; the deeds that need one then match no case and do
        // nothing.
        Heard? other = _asked.Count > which ? _asked[^(which + 1)] : null;
        switch (deed)
        {
            case Deed.Play: Start("Bell", then); break;
            case Deed.Loop: Start("Hum", then); break;
            case Deed.Speak: Start("Line", then); break;
            case Deed.Music: Start("Song", then); break;
            case Deed.Later: Start("Bell", then, which * 0.3f); break;
            case Deed.CrossFade: Sound.CrossFadeMusic("Tune", null, 0, 0.5f, true); break;
            case Deed.StopMusic: Sound.StopMusic(true); break;
            case Deed.FadeMusic: Sound.FadeMusicTo(which * 0.2f, 0.5f, which == 0, true); break;
            case Deed.FadeEffects: Sound.FadeSFXTo(which * 0.2f, 0.5f, which == 0, true); break;
            case Deed.Volume: Sound.SetGlobalVolume((SoundType)which, 0.6f); break;
            case Deed.StopAll: Sound.StopAll(true, null, 0); break;
            case Deed.PauseAll: Sound.PauseAll(true, SoundTypeMask.All, 0); break;
            case Deed.ResumeAll: Sound.UnPauseAll(true, SoundTypeMask.All, 0); break;
            case Deed.Pass: Pass(which * 0.3f); break;
            case Deed.Pause when other != null: Sound.Pause(other.Id, true, true); break;
            case Deed.Resume when other != null: Sound.Pause(other.Id, false, true); break;
            case Deed.Stop when other != null:
                Sound.StopSound(other.Id, true);
                // Asked only for a step of the run itself. A listener passes null, and it may be
                // in the midst of the news of this same sound.
                if (then != null && !Sound.IsSoundFinished(other.Id)) _fault ??= "a sound that was stopped plays on";
                break;
            case Deed.FadeOut when other != null:
                // Settle holds only effects to their fade, so speech and music are not marked. |=
                // keeps the mark of an earlier fade.
                other.IsFading |= Sound.FindInstInfo(other.Id) is { m_soundType: SoundType.Normal };
                if (!Sound.IsPostSoundPending(other.Id)) Sound.FadeSFXToEnd(other.Id, which);
                break;
        }
    }

    void Start(string name, Step? then, float delay = 0)
    {
        // The id is made and listed before the sound is played, because the news of its start can
        // come within the play call, and the listener may then act on this very sound.
        var heard = new Heard { Id = UniSoundSystemCore.GenSFXInstID() };
        _asked.Add(heard);
        var settings = new PlaySettings
        {
            reuseInstId = heard.Id, tag = 40,
            callback = (_, news, _) =>
            {
                if (news == SFXCallbackMsgType.Start) heard.Starts++;
                if (news == SFXCallbackMsgType.Stop) heard.Stops++;
                // Null goes along in place of a step, so a sound that a listener starts has a
                // listener that only counts, and no endless chain arises.
                if (!_isOver && then is { } step && step.When == news) Do(step.Then, step.Which, null);
            },
        };
        // Later with Which 0 has no delay and so is the same as Play.
        if (delay > 0) Sound.PostSound(name, true, delay, settings, 1);
        else Sound.PlayByName(name, settings);
    }

    void Check(Heard sound)
    {
        bool plays = sound.Starts > sound.Stops;
        // Both sides have to agree: one start and no stop means not finished, anything else
        // finished. A sound that waits for its time is let off, as it has neither begun nor ended.
        if (sound.Starts > 1 || sound.Stops > 1) _fault ??= $"a sound began {sound.Starts} times and ended {sound.Stops} times";
        else if (!Sound.IsPostSoundPending(sound.Id) && plays == Sound.IsSoundFinished(sound.Id)) _fault ??= $"a sound plays, its listener believes: {plays}";
    }

    string? Settle()
    {
        _isOver = true;
        // A paused fade would stand still. The longest fade lasts 3 seconds, so 3.5 are enough for
        // those that go on now.
        Sound.UnPauseAll(false, SoundTypeMask.All, 0);
        Pass(3.5f);
        if (_asked.Exists(sound => sound.IsFading && !Sound.IsSoundFinished(sound.Id))) return "a sound that fades out plays on";

        foreach (SoundType type in (SoundType[])[SoundType.Normal, SoundType.Music]) Sound.SetGlobalVolume(type, 0.5f);
        int music = Sound.CrossFadeMusic("Song", null, 0, 0.5f, true), hum = Sound.PlayByName("Hum", null);
        Pass(2.2f);
        // The global volume 0.5 times the 0.8 that the stage gives each sample is 0.4. It comes
        // out wrong if a fade or a pause of the run still has a hold on new sounds.
        if (Volume(music) != 0.4f || Volume(hum) != 0.4f) return $"the next music is {Volume(music)} loud, the next effect {Volume(hum)}, in place of 0.4";

        Sound.StopAll(true, null, 0);
        Pass(0.1f);
        // A sound that never began, such as one stopped while it waited, owes its listener no end.
        if (_asked.Exists(static sound => sound.Starts != sound.Stops && sound.Starts > 0)) return "somebody still waits for the end of a sound";
        if (Sound.GetTaggedItemCount(40) != 0) return "a tag is counted that no sound has";
        return Sound.core.GetAudioSourceContainer().Exists(static slot => slot.source.clip != null) ? "a source plays on for nobody" : null;
    }

    /// <summary>
    /// Rounded so that it can be compared with 0.4 exactly; -1 stands for a sound that has no
    /// source or does not play.
    /// </summary>
    float Volume(int id) => Sound.GetCurrentAudioSource(id) is { isPlaying: true } source ? MathF.Round(source.volume, 3) : -1;
}
