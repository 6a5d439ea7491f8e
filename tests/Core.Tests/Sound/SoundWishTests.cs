/*
 * Drives a UniSoundSystem on a SoundStage and checks that a requested volume, pause, position or
 * id survives fades, speech, suspension and restoring. The constructor defines the common sounds,
 * Play starts one without settings, and Pass steps the stage through time. The lengths given to
 * Pass are matched to the fades, delays and clips around them, so changing one of these may mean
 * changing the other.
 */
using System;
using System.Linq;
using Engine;
using UniSound;

namespace Morvek.Tests.Sound;

/// <summary>What the game and the player asked for lasts, whatever other sounds do: volumes, pauses, the latest music, and what matters most.</summary>
public sealed class SoundWishTests : IDisposable
{
    readonly SoundStage _stage = new();

    /// <summary>
    /// Apart from Word, these clips last 60 seconds, longer than any test here runs, so one that
    /// ends early was stopped, faded out or displaced.
    /// </summary>
    public SoundWishTests()
    {
        foreach (string name in (string[])["Hum", "Rain", "Bell"]) _stage.Define(name, SoundType.Normal, ($"{name}.wav", 60));
        foreach (string name in (string[])["Song", "Tune"]) _stage.Define(name, SoundType.Music, ($"{name}.wav", 60));
        foreach ((string name, float seconds) in (ReadOnlySpan<(string, float)>)[("Line", 60), ("Word", 0.2f)])
            _stage.Define(name, SoundType.Speech, ($"{name}.wav", seconds));
    }

    UniSoundSystem Sound => _stage.System;

    public void Dispose() => _stage.Dispose();

    /// <summary>
    /// The fade of 0.2 seconds is over within the 0.5 passed. The next sound must not inherit its
    /// silence: Hum is expected at 0.7 * 0.8 = 0.56, Line at 0.8.
    /// </summary>
    [Theory]
    [InlineData("Hum", SoundType.Normal, 0.7f)]
    [InlineData("Line", SoundType.Speech, 1)]
    public void After_all_sounds_of_a_kind_were_faded_out_the_next_one_is_heard(string name, SoundType type, float volume)
    {
        int first = Play(name);
        Sound.FadeGlobalSoundVolume(type, 0, 0.2f, true, true);
        Pass(0.5f);
        Assert.True(Sound.IsSoundFinished(first));
        int next = Play(name);
        Pass(0.2f);
        Assert.Equal(volume * 0.8f, Sound.GetCurrentAudioSource(next)!.volume, 0.001f);
    }

    /// <summary>It used to come back as loud as the player allows, or not at all.</summary>
    [Theory]
    [InlineData(0.1f, "")]
    [InlineData(0.3f, "")]
    [InlineData(0.55f, "")]
    [InlineData(0.55f, "no longer quieter")]
    [InlineData(0.55f, "forgotten")]
    [InlineData(0.55f, "changed")]
    public void After_speech_the_music_is_as_loud_as_before(float volume, string meanwhile)
    {
        Sound.PlayMusic("Song");
        Pass(1);
        Sound.FadeMusicTo(volume, 0.1f, false, false);
        Pass(0.3f);
        Play("Line");
        Pass(1);
        // Speech caps the music at 0.22 and does not raise it: 0.1 stays 0.1, while 0.3 and 0.55
        // both drop to 0.22.
        Assert.Equal(Math.Min(volume, 0.22f), Sound.GetCurrentMusicVolume(), 0.001f);
        // Three values name something that happens while Line still plays; any other stops the
        // speech. The changed case also assigns volume inside the call, so the last check expects
        // 0.4.
        if (meanwhile == "no longer quieter") Sound.EnableAutoFade(false);
        else if (meanwhile == "forgotten") Sound.ResetAllSpeech();
        else if (meanwhile == "changed") Sound.SetGlobalVolume(SoundType.Music, volume = 0.4f);
        else Sound.StopSpeech(true);
        // The first wait lets that change act; then speech is stopped for the remaining cases, and
        // the music gets time to settle.
        Pass(1.5f);
        Sound.StopSpeech(true);
        Pass(1.5f);
        Sound.EnableAutoFade(true);
        Assert.Equal(volume, Sound.GetCurrentMusicVolume(), 0.001f);
    }

    [Fact]
    public void Music_that_begins_during_speech_is_as_quiet_as_that_before()
    {
        Sound.PlayMusic("Song");
        Play("Line");
        Pass(1);
        float quiet = Sound.GetCurrentMusicVolume();
        Sound.PlayMusic("Tune");
        Pass(1);
        // Compared without tolerance, so Tune has to settle on exactly the level that Song was
        // lowered to.
        Assert.Equal(quiet, Sound.GetCurrentMusicVolume());
        Sound.StopSpeech(true);
        Pass(1);
        Assert.Equal(0.55f, Sound.GetCurrentMusicVolume());
    }

    [Fact]
    public void A_sound_that_keeps_its_volume_is_silent_when_all_sound_is_turned_off()
    {
        Sound.MarkCurrentSoundImmutable(true);
        int id = Play("Hum");
        Sound.MarkCurrentSoundImmutable(false);
        // The elements run from left to right and their changes add up. Fading the effects leaves
        // Hum at 0.56, but the master scale still multiplies it: 0.56 * 0.5 = 0.28.
        Assert.Equal([0.56f, 0.56f, 0, 0.28f], [VolumeAfter(() => { }), VolumeAfter(() => Sound.FadeSFXTo(0.1f, 0.1f, false, false)),
            VolumeAfter(() => Sound.SetMasterVolumeScale(0)), VolumeAfter(() => Sound.SetMasterVolumeScale(0.5f))]);
        Sound.SetMasterVolumeScale(1);

        float VolumeAfter(Action change)
        {
            change();
            Pass(0.3f);
            return MathF.Round(Sound.GetCurrentAudioSource(id)!.volume, 3);
        }
    }

    [Fact]
    public void Without_sound_nothing_plays_on_or_begins()
    {
        Sound.PlayMusic("Song");
        int id = Sound.PostSound("Hum", false, 1, null, 1);
        // The switch is static and outlives this stage, so it is turned back in the finally block
        // even when the check fails.
        UniSoundSystem.disableAudio = true;
        try
        {
            Assert.Equal((true, true, 0, 0), (Sound.IsMusicFinished(), Sound.IsSoundFinished(id), Play("Hum"), Sound.PostSound("Hum", false, 1, null, 1)));
        }
        finally
        {
            UniSoundSystem.disableAudio = false;
        }
        Assert.NotEqual(0, Play("Hum"));
    }

    [Fact]
    public void Short_speeches_leave_a_long_one_alone()
    {
        int speech = Play("Line");
        // Each Word lasts 0.2 seconds and is over before the next one starts, 0.5 seconds later.
        for (int i = 0; i < 4; i++)
        {
            Assert.NotEqual(0, Play("Word"));
            Pass(0.5f);
        }
        Assert.Equal(speech, Sound.GetSpeechHandle());
    }

    /// <summary>The music that was to follow used to take its place.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Music_that_begins_while_it_changes_plays_on(bool exists)
    {
        Sound.PlayMusic("Song");
        Pass(1);
        int tune = Sound.CrossFadeMusic("Tune", null, 0, 1, true);
        // This lands inside the change of one second. Sonk is not defined, so PlayByName answers 0
        // and the change runs on to Tune; Song does start, and the id of Tune then counts as
        // finished.
        Pass(0.3f);
        Assert.Equal(exists, Sound.PlayByName(exists ? "Song" : "Sonk", new PlaySettings { type = SoundType.Music }) != 0);
        Pass(2);
        Assert.Equal((exists ? "Song" : "Tune", exists), (Sound.GetCurrentPlayingSFXName(Sound.GetMusicHandle()), Sound.IsSoundFinished(tune)));
    }

    [Fact]
    public void Music_that_is_to_follow_can_be_stopped_by_its_id()
    {
        Sound.PlayMusic("Song");
        // The stop comes before any time has passed, and the wait then outlasts the change of 0.5
        // seconds.
        Sound.StopSound(Sound.CrossFadeMusic("Tune", null, 0, 0.5f, true), true);
        Pass(2);
        Assert.False(Sound.IsSFXPlaying("Tune"));
    }

    /// <summary>Its listener may answer with the next sound, under the same id.</summary>
    [Fact]
    public void A_sound_that_ends_before_it_has_faded_takes_no_other_with_it()
    {
        _stage.Define("Step", SoundType.Normal, ("step.wav", 0.3f));
        int id = UniSoundSystemCore.GenSFXInstID();
        Sound.PlayByName("Step", new PlaySettings
        {
            reuseInstId = id,
            callback = (_, news, _) =>
            {
                if (news == SFXCallbackMsgType.Stop) Sound.PlayByName("Hum", new PlaySettings { reuseInstId = id });
            },
        });
        // Step ends after 0.3 seconds, within a fade of one second. The rest of that fade must not
        // reach Hum, which its callback starts under the same id.
        Sound.FadeSFXToEnd(id, 1);
        Pass(2);
        Assert.Equal(("Hum", 0.56f), (Sound.GetCurrentPlayingSFXName(id), Sound.GetCurrentAudioSource(id)?.volume ?? 0));
    }

    [Fact]
    public void When_all_places_are_taken_a_sound_that_matters_more_takes_that_of_the_oldest()
    {
        // Play answers 0 once no place is left, and TakeWhile stops asking there, so the array
        // holds the ids that got a place, oldest first.
        int[] rain = [.. Enumerable.Range(0, 200).Select(_ => Play("Rain")).TakeWhile(static id => id != 0)];
        int alarm = Sound.PlayByName("Bell", new PlaySettings { priority = 10, tag = 3 });
        Pass(0.1f);
        Assert.Equal("Bell.wav", Sound.GetCurrentAudioSource(alarm)?.clip?.name);
        Assert.Equal(rain[..1], rain.Where(Sound.IsSoundFinished));
        Assert.Equal(0, Play("Rain"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_sound_begins_at_its_time_also_when_its_clip_comes_late(bool isLate)
    {
        // Set before Define, and the sound is requested before FinishLoading, so the start at 30
        // seconds has to survive the wait for the clip.
        _stage.IsSlow = isLate;
        _stage.Define("Long", SoundType.Ambient, ("long.wav", 60));
        int id = Sound.PlayByName("Long", new PlaySettings { time = 30, loop = true });
        _stage.FinishLoading();
        Pass(0.1f);
        Assert.InRange(Sound.GetCurrentAudioSource(id)!.time, 30, 31);
    }

    [Fact]
    public void All_samples_of_a_sound_in_the_world_follow_it()
    {
        _stage.Define("Mill", SoundType.Normal, ("wheel.wav", 60), ("water.wav", 60));
        // The definition is changed before the play that uses it. Both clips get a channel, and
        // each must move to 5.
        UniSoundFX mill = Sound.GetSFXInfo(Sound.GetSFXID("Mill"))!;
        (mill.is3D, mill.minDist, mill.maxDist, mill.mixType) = (true, 1, 10, SoundMixType.Blend);
        int id = Sound.PlayByName("Mill", new PlaySettings { position = Vector3.zero });
        Sound.UpdateSFXInstancePos(id, 5, 0, 0);
        Pass(0.1f);
        Assert.Equal([5f, 5f], Enumerable.Range(0, 2).Select(i => Sound.FindInstInfo(id)!.ChannelAt(i)!.audioSource!.transform.position.x));
    }

    /// <summary>It used to be heard from its place, with the distances of whatever had played before.</summary>
    [Fact]
    public void A_sound_without_distances_is_heard_the_same_everywhere()
    {
        // Rain is stopped at once so that its distances could linger for Bell. Bell has a position
        // but no range, and a spatialBlend of 0 makes its place irrelevant.
        Sound.StopSound(Sound.PlayByName("Rain", new PlaySettings { position = Vector3.one, range = new Vector2(1, 10) }), false);
        Assert.Equal(0, Sound.GetCurrentAudioSource(Sound.PlayByName("Bell", new PlaySettings { position = Vector3.one }))!.spatialBlend);
    }

    /// <summary>It used to wait for as many calls as had paused it, and never began.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Sounds_that_play_and_those_that_wait_go_on_together(bool isSystem)
    {
        // One Hum plays and the other is due in 0.1 seconds, so the wait of 0.5 would reveal a
        // delay that ran on. Two pauses meet one resume: they must not be counted.
        int[] ids = [Play("Hum"), Sound.PostSound("Hum", false, 0.1f, null, 1)];
        for (int i = 0; i < 2; i++)
        {
            if (isSystem) Sound.SuspendSystem();
            else Sound.PauseAll(true, SoundTypeMask.All, 0);
        }
        Pass(0.5f);
        Assert.DoesNotContain(ids, id => Sound.core.IsPlaying(id, SoundTypeMask.All));
        if (isSystem) Sound.ResumeSystem();
        else Sound.UnPauseAll(true, SoundTypeMask.All, 0);
        Pass(0.5f);
        Assert.All(ids, id => Assert.True(Sound.core.IsPlaying(id, SoundTypeMask.All)));
    }

    [Fact]
    public void When_everything_goes_on_what_was_paused_by_itself_stays_paused()
    {
        // The first is paused before the suspension, the second during it and the third not by
        // itself, so the third alone comes back.
        int[] ids = [Play("Hum"), Play("Hum"), Play("Hum")];
        Sound.Pause(ids[0], true, false);
        Assert.True(Sound.SuspendSystem());
        Assert.DoesNotContain(ids, id => Sound.core.IsPlaying(id, SoundTypeMask.All));
        Sound.Pause(ids[1], true, false);
        Assert.True(Sound.ResumeSystem());
        Assert.Equal([false, false, true], ids.Select(id => Sound.core.IsPlaying(id, SoundTypeMask.All)));
    }

    /// <summary>The answer used to be lost, and two sounds could have one id.</summary>
    [Fact]
    public void A_sound_that_begins_later_can_be_answered_and_each_has_an_id_of_its_own()
    {
        int answer = 0;
        // Hum starts after about 0.1 seconds and its callback posts Bell 0.5 later, at about 0.6.
        // Bell is therefore still pending at 0.4 and playing at 0.9.
        int first = Sound.PostSound("Hum", false, 0.1f, new PlaySettings
        {
            callback = (_, news, _) => answer = news == SFXCallbackMsgType.Start ? Sound.PostSound("Bell", false, 0.5f, null, 1) : answer,
        }, 1);
        Pass(0.4f);
        Assert.True(Sound.IsPostSoundPending(answer));
        Pass(0.5f);
        Assert.Equal(("Hum", "Bell"), (Sound.GetCurrentPlayingSFXName(first), Sound.GetCurrentPlayingSFXName(answer)));

        using var log = new LogNotes();
        // The id is still in use, so both requests to reuse it must get others; one message is
        // expected.
        int[] ids = [first, Sound.PostSound("Hum", false, 0, new PlaySettings { reuseInstId = first }, 1), Sound.PlayByName("Hum", new PlaySettings { reuseInstId = first })];
        Assert.Equal(3, ids.Distinct().Count());
        Assert.Equal(1, log.Count("PostSound 'Hum' with instId has already been taken"));
    }

    [Fact]
    public void What_comes_back_goes_on_where_it_was_files_and_paused_sounds_too()
    {
        int file = Sound.PlayByFileName("Rain.wav", new PlaySettings { type = SoundType.Normal, loop = true }),
            hum = Sound.PlayByName("Hum", new PlaySettings { loop = true });
        Pass(0.5f);
        Sound.Pause(hum, true, false);
        // Taken at 0.5 seconds with Hum paused, then applied twice: over the sounds still there,
        // and after all were stopped. Applying must not use it up.
        object state = Sound.Capture(SystemStateType.All)!;
        foreach (bool isStopped in (bool[])[false, true])
        {
            if (isStopped) Sound.StopAll(false, null, 0);
            Sound.Apply(state);
            Sound.Pause(hum, false, false);
            Assert.Equal(("Rain.wav", true, true), (Sound.GetCurrentAudioSource(file)?.clip?.name, Sound.IsLooping(file), Sound.IsLooping(hum)));
            Assert.Equal([0.5f, 0.5f], [MathF.Round(Time(file), 1), MathF.Round(Time(hum), 1)]);
        }

        float Time(int id) => Sound.GetCurrentAudioSource(id)?.time ?? -1;
    }

    int Play(string name) => Sound.PlayByName(name, null);

    void Pass(float seconds)
    {
        // The bound of 0.05 instead of 0 absorbs rounding from the repeated subtraction: 0.5 gives
        // five steps, 0.2 gives two.
        for (; seconds > 0.05f; seconds -= 0.1f) _stage.Step(0.1f);
    }
}
