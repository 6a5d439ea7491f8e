/*
 * Checks playing, fading, queueing, loading and restoring of sounds through the UniSoundSystem
 * that the whole run shares. A test defines sounds from clips made in memory, plays them and moves
 * time on by hand, with the stage's Step or with ManualUpdate alone. It then reads ids, volumes
 * and clips back from the system and its audio sources. IsSlow holds clips back until
 * FinishLoading, for the cases in which a sound is asked for before its file is there. Dispose
 * stops the sounds, so that the next test finds the shared system quiet.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Core;
using UniSound;

namespace Morvek.Tests.Sound;

public sealed class SoundSystemTests : IDisposable
{
    readonly SoundStage _stage = new();

    UniSoundSystem Sound => _stage.System;

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Music_rises_steps_back_behind_speech_and_returns()
    {
        _stage.Define("Song", SoundType.Music, ("song.wav", 60));
        _stage.Define("Line", SoundType.Speech, ("line.wav", 0.6f));
        Assert.True(Sound.PlayMusic("Song"));
        AudioSource source = Sound.GetCurrentAudioSource(Sound.GetMusicHandle())!;
        // The first step only begins the rise; then each quarter of a second adds a third of 0.55,
        // which is 0.1833.
        Assert.Equal([0, 0.1833f, 0.3667f, 0.55f], Steps(4, Sound.GetCurrentMusicVolume), Near);
        // The source also carries the sample's own volume, 0.8.
        Assert.Equal(0.55f * 0.8f, source.volume, 0.001f);

        int line = Sound.PlayByName("Line", null);
        // Speech takes music down to 0.4 of its volume, 0.55 to 0.22, by 0.165 a step, and effects
        // to five sixths, 0.7 to 0.5833. The first reading still shows the full volumes.
        Assert.Equal([(0.55f, 0.7f), (0.385f, 0.5833f)], Steps(2, () => (Sound.GetCurrentMusicVolume(), Sound.GetCurrentSFXVolume())), NearPair);
        while (!Sound.IsSoundFinished(line)) _stage.Step(0.25f);
        Assert.Equal((0.22f, 0.5833f), (Sound.GetCurrentMusicVolume(), Sound.GetCurrentSFXVolume()), NearPair);
        // Music comes back at half the speed, 0.0825 a step, while the effects need a single one.
        // Here too the first step changes nothing yet.
        Assert.Equal([(0.22f, 0.5833f), (0.3025f, 0.7f), (0.385f, 0.7f), (0.4675f, 0.7f), (0.55f, 0.7f)],
            Steps(5, () => (Sound.GetCurrentMusicVolume(), Sound.GetCurrentSFXVolume())), NearPair);
    }

    [Fact]
    public void The_music_that_plays_can_be_started_again_and_is_heard()
    {
        _stage.Define("Song", SoundType.Music, ("song.wav", 60));
        Sound.PlayMusic("Song");
        _stage.Step(1);
        Assert.True(Sound.PlayMusic("Song"));
        Assert.Equal("song.wav", Sound.GetCurrentAudioSource(Sound.GetMusicHandle())!.clip!.name);
        // The second start begins its rise from silence and does not take over the volume reached
        // before.
        Assert.Equal(0, Sound.GetCurrentMusicVolume());
    }

    [Fact]
    public void Two_pieces_of_music_may_share_a_file()
    {
        _stage.Define("Song", SoundType.Music, ("song.wav", 60));
        UniSoundFX song = Sound.GetSFXInfo(Sound.GetSFXID("Song"))!;
        // Both definitions hold the same samples, and so the same buffers.
        _stage.Bank.AddSoundFX(new UniSoundFX { sfxName = "Reprise", soundType = SoundType.Music, samples = song.samples, sampleNum = 1 }, true);
        Sound.PlayMusic("Song");
        // From here on a new load would give only the silent placeholder. The clip's name thus
        // shows that the change did not let go of the shared clip.
        _stage.IsSlow = true;
        Assert.True(Sound.PlayMusic("Reprise"));
        Assert.Equal("song.wav", Sound.GetCurrentAudioSource(Sound.GetMusicHandle())!.clip!.name);
    }

    [Fact]
    public void A_cross_fade_ends_the_old_music_waits_for_the_new_and_keeps_its_word_about_the_id()
    {
        _stage.Define("Old", SoundType.Music, ("old.wav", 60));
        Sound.PlayMusic("Old");
        int old = Sound.GetMusicHandle();
        for (int i = 0; i < 4; i++) _stage.Step(0.25f);
        _stage.IsSlow = true;
        _stage.Define("Never", SoundType.Music, ("never.wav", 60));
        _stage.Define("New", SoundType.Music, ("new.wav", 60));
        Sound.CrossFadeMusic("Never", null, 0, 0.5f, true);
        // Takes the place of 'Never', which still waits for its clip. The id is given out now,
        // long before the music is heard.
        int id = Sound.CrossFadeMusic("New", null, 0, 0.5f, true);
        for (int i = 0; i < 6; i++) _stage.Step(0.25f);
        Assert.True(Sound.IsSoundFinished(old));
        // The old music has faded out without waiting for the new, so for a while there is none.
        Assert.True(Sound.IsMusicFinished());
        _stage.FinishLoading();
        // Both clips have arrived, but only the later request is played, under the id that was
        // promised.
        _stage.Step(0.25f);
        Assert.Equal(("New", id), (Sound.GetCurrentPlayingSFXName(id), Sound.GetMusicHandle()));
    }

    /// <summary>The new music used to wait for ever, and the old one to play on.</summary>
    [Fact]
    public void The_volume_can_be_changed_while_the_music_changes()
    {
        _stage.Define("Old", SoundType.Music, ("old.wav", 60));
        _stage.Define("New", SoundType.Music, ("new.wav", 60));
        Sound.PlayMusic("Old");
        _stage.Step(1);
        int id = Sound.CrossFadeMusic("New", null, 0, 0.5f, true);
        _stage.Step(0.25f);
        // Falls into the fade. The change has to end all the same, and the new music has to rise
        // to 0.3 and not to the 0.55 from before.
        Sound.SetGlobalVolume(SoundType.Music, 0.3f);
        for (int i = 0; i < 10; i++) _stage.Step(0.25f);
        Assert.Equal((id, 0.3f), (Sound.GetMusicHandle(), Sound.GetCurrentMusicVolume()));
    }

    [Fact]
    public void Three_can_speak_at_once_and_a_fourth_takes_the_place_of_the_first()
    {
        int line = _stage.Define("Line", SoundType.Speech, ("line.wav", 10));
        int[] ids = [.. Enumerable.Range(0, 4).Select(_ => Sound.Play(line, null))];
        // A speech is put out at once, with no step in between, and the handle goes to the latest.
        Assert.Equal([true, false, false, false], ids.Select(Sound.IsSoundFinished));
        Assert.Equal(ids[3], Sound.GetSpeechHandle());
    }

    [Fact]
    public void The_answer_to_a_speech_that_is_stopped_is_heard()
    {
        _stage.Define("Song", SoundType.Music, ("song.wav", 60));
        int line = _stage.Define("Line", SoundType.Speech, ("line.wav", 10)), answer = 0;
        Sound.PlayMusic("Song");
        _stage.Step(1);
        // The listener plays its answer from within the stop, so the stop must not clear away what
        // was begun meanwhile. News other than Stop set the answer to 0.
        Sound.Play(line, new PlaySettings
        {
            type = SoundType.Speech, callback = (_, news, _) => answer = news == SFXCallbackMsgType.Stop ? Sound.Play(line, null) : 0,
        });
        Sound.StopSpeech(true);
        for (int i = 0; i < 4; i++) _stage.Step(0.25f);
        // The answer holds the speech handle, and music stays down at 0.22 for it as for any
        // speech.
        Assert.Equal((answer, true), (Sound.GetSpeechHandle(), Near(0.22f, Sound.GetCurrentMusicVolume())));
        // Without this, two zeros would pass as equal above.
        Assert.NotEqual(0, answer);
    }

    [Fact]
    public void A_sound_for_later_has_its_id_now_and_a_vital_one_waits_for_its_clip()
    {
        _stage.IsSlow = true;
        _stage.Define("Bell", SoundType.Normal, ("bell.wav", 1));
        var told = new List<string>();
        int vital = Sound.PostSound("Bell", true, 0, null, 1);
        // The listener is kept with the sound while it waits, so it hears of pauses before there
        // is any start.
        int late = Sound.PostSound("Bell", false, 1, new PlaySettings { callback = (_, type, info) => told.Add($"{type} {info.isManualNotify}") }, 0.5f);
        for (int i = 0; i < 3; i++) _stage.Step(0.5f);
        // The clip is still missing, so neither has begun. A sound that waits takes a new volume
        // as well.
        Assert.True(Sound.IsPostSoundPending(vital) && Sound.IsPostSoundPending(late) && Sound.SetVolume(late, 0.3f));
        _stage.FinishLoading();
        _stage.Step(0.5f);
        // Neither waiting nor finished means that it plays.
        Assert.False(Sound.IsPostSoundPending(vital) || Sound.IsSoundFinished(vital));

        Sound.Pause(late, true, true);
        for (int i = 0; i < 4; i++) _stage.Step(0.5f);
        // Two seconds go by, more than its delay, but a paused sound does not come due.
        Assert.True(Sound.IsPostSoundPending(late));
        Sound.Pause(late, false, true);
        for (int i = 0; i < 3; i++) _stage.Step(0.5f);
        // The volume set while it waited replaces the 0.5 it was posted with.
        Assert.Equal(0.3f, Sound.FindInstInfo(late)!.ChannelAt(0)!.GetVolume());
        Assert.Equal(["Pause True", "Resume True", "Start True"], told);
    }

    [Fact]
    public void A_file_is_heard_at_once_and_leaves_a_bank_sound_of_the_same_file_alone()
    {
        _stage.Define("Bell", SoundType.Normal, ("bell.wav", 60));
        int bell = Sound.PlayByName("Bell", null);
        _stage.Add("call.wav", 0.1f);
        // The first file has no definition; the second is in use by the bank sound, whose clip
        // must outlast the stop of this one.
        foreach (string file in (string[])["call.wav", "bell.wav"])
        {
            int id = Sound.PlayByFileName(file, new PlaySettings { type = SoundType.Normal });
            Assert.Equal(file, Sound.GetCurrentAudioSource(id)!.clip!.name);
            Sound.StopSound(id, true);
        }
        _stage.Step(0.1f);
        Assert.Equal("bell.wav", Sound.GetCurrentAudioSource(bell)?.clip?.name);
    }

    [Fact]
    public void A_listener_that_fails_or_asks_for_more_does_not_keep_a_sound_alive()
    {
        int bell = _stage.Define("Bell", SoundType.Normal, ("bell.wav", 0.1f));
        int stops = 0, id = 0;
        id = Sound.Play(bell, new PlaySettings
        {
            tag = 77,
            callback = (_, type, _) =>
            {
                if (type != SFXCallbackMsgType.Stop) return;
                stops++;
                // The sound is already ending, so this must not bring a second Stop. The variable
                // id is set by then, because the clip ends in a later step and not within Play.
                Sound.StopSound(id, true);
                throw new InvalidOperationException("listener");
            },
        });
        Assert.Equal(1u, Sound.GetTaggedItemCount(77));
        for (int i = 0; i < 3; i++) _stage.Step(0.1f);
        // The exception must not cut the clearing up short: the tag is given back and the sound
        // counts as finished.
        Assert.Equal((1, 0u, true), (stops, Sound.GetTaggedItemCount(77), Sound.IsSoundFinished(id)));
    }

    [Fact]
    public void A_name_without_a_sound_is_told_once_however_it_is_played()
    {
        using var log = new LogNotes();
        for (int i = 0; i < 2; i++)
        {
            Assert.Equal((0, 0), (Sound.PlayByName("Bel", null), Sound.PlaySFX("Bel", 0)));
            Assert.Equal((0, 0), (Sound.Play3DSFX("Bel", 0, 0, 0, 1, 2, 0), Sound.PostSound("Bel", false, 0, null, 1)));
            Assert.False(Sound.TryGetSFXID("Bell?", out _));
        }
        // Eight plays of 'Bel' leave one error between them. Asking with TryGetSFXID adds none, as
        // a miss is an answer there.
        Assert.Equal(["sfx Bel not found!"], log.TakeErrors());
    }

    /// <summary>The new music used to be given up with the old one.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Music_that_is_to_follow_begins_when_the_old_one_is_stopped_and_stays_silent_with_all_sounds(bool withAllSounds)
    {
        foreach (string name in (string[])["Old", "New"]) _stage.Define(name, SoundType.Music, ($"{name}.wav", 60));
        Sound.PlayMusic("Old");
        int id = Sound.CrossFadeMusic("New", null, 0, 5, true);
        // One step in, the old music is still there and the new one waits for its end.
        _stage.Step(0.1f);
        if (withAllSounds) Sound.StopAll(true, null, 0);
        else Sound.StopMusic(true);
        for (int i = 0; i < 10; i++) _stage.Step(0.1f);
        // Stopping the music ends only the old piece and lets the next one in. Stopping all sounds
        // takes the waiting one too, so its id counts as finished.
        Assert.Equal((withAllSounds, withAllSounds), (Sound.IsSoundFinished(id), Sound.IsMusicFinished()));
        if (withAllSounds) return;
        Assert.Equal(0.55f, Sound.GetCurrentMusicVolume(), 0.001f);
        // Silence can follow too, in the place of other music.
        Sound.CrossFadeMusic("Old", null, 0, 5, true);
        Sound.CrossFadeMusic("", null, 0, 0, true);
        Sound.StopMusic(true);
        for (int i = 0; i < 10; i++) _stage.Step(0.1f);
        Assert.True(Sound.IsMusicFinished());
    }

    /// <summary>They used to be silent from then on.</summary>
    [Fact]
    public void Sounds_whose_load_was_ended_without_an_answer_are_loaded_anew_also_when_they_share_a_file()
    {
        _stage.IsSlow = true;
        int[] ids = [.. ((string[])["Bell", "Gong"]).Select(name =>
        {
            _stage.Define(name, SoundType.Normal, ("bell.wav", 1));
            return Sound.PostSound(name, vital: true, 0, null, 1);
        })];
        // The answers that both sounds wait for are dropped, so nothing but a new load can bring
        // them their clip.
        _stage.ForgetLoads();
        UniSoundBuffer.LoadAgain();
        for (int i = 0; i < 3; i++)
        {
            // Within the loop, so that a load that is begun only during a step gets its answer in
            // the next round.
            _stage.FinishLoading();
            _stage.Step(0.1f);
        }
        Assert.Equal(["bell.wav", "bell.wav"], ids.Select(id => Sound.GetCurrentAudioSource(id)?.clip?.name));
    }

    /// <summary>Music and what loops used to stay silent for ever.</summary>
    [Theory]
    [InlineData(SoundType.Music, true, true)]
    [InlineData(SoundType.Music, false, true)]
    [InlineData(SoundType.Ambient, true, true)]
    [InlineData(SoundType.Normal, false, false)]
    public void A_long_sound_that_begins_before_its_clip_is_there_is_heard_once_it_is(SoundType type, bool loops, bool isHeard)
    {
        _stage.IsSlow = true;
        int id = Sound.Play(_stage.Define("Late", type, ("late.wav", 60)), new PlaySettings { type = type, loop = loops });
        // Half a second outlasts the placeholder of 0.05 seconds. The effect that plays once ends
        // with it; music and ambience have to stay.
        for (int i = 0; i < 5; i++) _stage.Step(0.1f);
        Sound.Pause(id, true, false);
        // The clip comes during a pause, so it has to be taken up without sounding before the
        // sound goes on.
        _stage.FinishLoading();
        _stage.Step(0.1f);
        Sound.Pause(id, false, false);
        _stage.Step(0.1f);
        AudioSource? source = Sound.GetCurrentAudioSource(id);
        // The default stands for no source at all: null, false and false.
        Assert.Equal(isHeard ? ("late.wav", true, loops) : default, (source?.clip?.name, source?.isPlaying ?? false, source?.loop ?? false));
    }

    /// <summary>The clip of the first play used to stay in memory for ever.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_file_that_is_played_by_its_name_is_in_memory_once_also_when_a_definition_names_it(bool isStillPlaying)
    {
        _stage.Add("bell.wav", 60);
        int id = Sound.PlayByFileName("bell.wav", new PlaySettings { type = SoundType.Normal });
        if (!isStillPlaying) Sound.StopSound(id, true);
        _stage.Define("Bell", SoundType.Normal, ("bell.wav", 60));
        // Each load makes a record, so a count of 1 shows that the definition and the play by file
        // name share one.
        Assert.Equal(1, _stage.LoadedCount);
        Assert.Equal(isStillPlaying, Sound.GetCurrentAudioSource(id)?.clip != null);
        Sound.StopSound(id, true);
        // The definition still holds the clip after the last stop.
        Assert.Equal(1, _stage.LoadedCount);
    }

    /// <summary>The new language's sound used to be let go, and the old one to be kept for ever.</summary>
    [Fact]
    public void A_sound_that_somebody_keeps_is_let_go_also_in_another_language()
    {
        int plain = _stage.Define("Song", SoundType.Music, ("song.wav", 60)), other = _stage.Define("[Far^Away]:Song", SoundType.Music, ("far.wav", 60));
        Assert.True(Sound.AddSoundFXStrongRef("Song"));
        // With this variant the name 'Song' leads to '[Far^Away]:Song', so the same call now keeps
        // the other definition.
        GlobalStatus.curAssetVariant = "Localized/Far/Away";
        try
        {
            Assert.True(Sound.AddSoundFXStrongRef("Song"));
            Assert.Equal((true, true), (IsKept(plain), IsKept(other)));
            // Whoever is left may still play the one of this language.
            Assert.True(Sound.ReleaseSoundFXStrongRef("Song"));
            Assert.Equal((false, true), (IsKept(plain), IsKept(other)));
            // Another case finds the same sound. After this both references are given back, and a
            // third release has nothing to release and answers false.
            Assert.True(Sound.ReleaseSoundFXStrongRef("song"));
            Assert.Equal((false, false, false), (IsKept(plain), IsKept(other), Sound.ReleaseSoundFXStrongRef("Song")));
        }
        finally
        {
            // The variant is static, so it would change the names in later tests.
            GlobalStatus.curAssetVariant = "";
        }
        bool IsKept(int id) => Sound.GetSFXInfo(id)!.samples[0].buffer!.IsKept;
    }

    [Fact]
    public void The_music_changes_also_while_all_sounds_are_read_anew()
    {
        foreach (string name in (string[])["Old", "New"]) _stage.Define(name, SoundType.Music, ($"{name}.wav", 60));
        Sound.PlayMusic("Old");
        int id = Sound.CrossFadeMusic("New", null, 0, 0.5f, true);
        _stage.Step(0.1f);
        // The definitions come from the stage and not from a file, and a fade is under way; both
        // have to survive the reading, and so does the id.
        Sound.Reload();
        for (int i = 0; i < 10; i++) _stage.Step(0.1f);
        Assert.Equal(("New", id), (Sound.GetCurrentPlayingSFXName(id), Sound.GetMusicHandle()));
    }

    [Fact]
    public void After_all_sounds_were_read_anew_the_ambience_goes_on_and_every_file_of_definitions_counts()
    {
        string file = Path.GetTempFileName();
        Write("0.3");
        Assert.True(Sound.LoadBank(file, enableOverwrite: false));
        _stage.Define("Wood", SoundType.Ambient, ("wood.wav", 60));
        Sound.PlayAmbient("Wood");
        // Reload has to open the file again to find 0.9; with what was read the first time the
        // volume would stay 0.3.
        Write("0.9");
        Sound.Reload();
        for (int i = 0; i < 3; i++) _stage.Step(0.1f);
        File.Delete(file);
        Assert.Equal(("Wood", 0.9f), (Sound.GetCurrentPlayingSFXName(Sound.GetAmbientHandle()), Sound.GetSFXInfo(Sound.GetSFXID("Owl"))!.samples[0].volume));

        void Write(string volume) =>
            File.WriteAllText(file, $"<Bank FolderName='Assets/Resources'><Sound SFXName='Owl'><S FileName='Sound/owl.wav' Volume='{volume}'/></Sound></Bank>");
    }

    /// <summary>It used to be loaded anew for each play.</summary>
    [Fact]
    public void Music_that_somebody_keeps_stays_loaded_after_its_end()
    {
        _stage.Define("Song", SoundType.Music, ("song.wav", 60));
        UniSoundBuffer clip = Sound.GetSFXInfo(Sound.GetSFXID("Song"))!.samples[0].buffer!;
        foreach (bool isKept in (bool[])[true, false])
        {
            Assert.True(isKept ? Sound.AddSoundFXStrongRef("Song") : Sound.ReleaseSoundFXStrongRef("Song"));
            Assert.True(Sound.PlayMusic("Song"));
            Sound.StopMusic(true);
            // The stop lets the clip go unless a strong reference is held. The second round gives
            // the reference back first, so there the same stop unloads it.
            Assert.Equal(isKept, clip.Loaded());
        }
    }

    [Fact]
    public void A_sound_that_waits_can_be_made_silent()
    {
        _stage.Define("Hum", SoundType.Normal, ("hum.wav", 60));
        int id = Sound.PostSound("Hum", false, 0.1f, null, 1);
        // Zero is a volume like any other and must not be taken for one that was not given.
        Assert.True(Sound.SetVolume(id, 0));
        for (int i = 0; i < 3; i++) _stage.Step(0.1f);
        Assert.Equal(0, Sound.GetCurrentAudioSource(id)!.volume, 0.0001f);
    }

    [Fact]
    public void A_fade_to_the_end_is_heard_in_its_last_second_and_waits_while_its_sound_does()
    {
        int hum = _stage.Define("Hum", SoundType.Normal, ("hum.wav", 60));
        int id = Sound.Play(hum, null);
        UniSoundChannel channel = Sound.FindInstInfo(id)!.ChannelAt(0)!;
        Sound.FadeSFXToEnd(id, 1.5f);
        for (int i = 0; i < 5; i++) _stage.Step(0.1f);
        // The fade lasts 1.5 seconds but only the last one is heard, so after half a second the
        // sample's 0.8 is untouched.
        Assert.Equal(0.8f, channel.GetVolume());
        for (int i = 0; i < 5; i++) _stage.Step(0.1f);
        // Half of the last second is gone, which puts the volume near 0.4; the range leaves room
        // for the length of a step.
        Assert.InRange(channel.GetVolume(), 0.3f, 0.6f);
        Sound.Pause(id, true, false);
        // Two seconds of pause are longer than what is left of the fade, so the sound would be
        // over if the fade ran on.
        for (int i = 0; i < 20; i++) _stage.Step(0.1f);
        Sound.Pause(id, false, false);
        Assert.False(Sound.IsSoundFinished(id));
        // Half a second was left; 0.7 makes sure that it is over.
        for (int i = 0; i < 7; i++) _stage.Step(0.1f);
        Assert.True(Sound.IsSoundFinished(id));
    }

    [Fact]
    public void Captured_sound_comes_back_as_often_as_it_is_asked_for()
    {
        int hum = _stage.Define("Hum", SoundType.Normal, ("hum.wav", 60)), bell = _stage.Define("Bell", SoundType.Normal, ("bell.wav", 60));
        int first = Sound.Play(hum, null), second = Sound.Play(bell, new PlaySettings { pitch = 1.5f });
        _stage.Step(0.5f);
        object state = Sound.Capture(SystemStateType.SFX_Normal | SystemStateType.Volume)!;
        // The second round shows that Apply does not use up the state or change it.
        for (int i = 0; i < 2; i++)
        {
            Sound.StopAll(false, null, 0);
            Sound.SetGlobalVolume(SoundType.Normal, 0.1f);
            Sound.Apply(state);
            // The ids from before the stop are valid again, and the pitch comes back with its
            // sound.
            Assert.Equal((0.7f, 1.5f, false), (Sound.GetSFXVolume(), Sound.GetPitch(second), Sound.IsSoundFinished(first)));
            // Read with no step since Apply, so the place in the clip comes from the state alone.
            Assert.Equal(0.5f, Sound.GetCurrentAudioSource(first)!.time, 0.01f);
        }
    }

    [Fact]
    public void Sounds_that_come_and_go_need_no_new_memory()
    {
        _stage.Define("Step", SoundType.Normal, ("step.wav", 5));
        long before = 0;
        for (int i = 0; i < 80; i++)
        {
            // The first 60 rounds may still allocate, for pools that fill and code that runs for
            // the first time; the last 20 may not. The count is that of this thread only.
            if (i == 60) before = GC.GetAllocatedBytesForCurrentThread();
            int id = Sound.PostSound("Step", vital: true, 0, null, 1);
            // Goes to the sound system directly, so that what the host allocates in a step is not
            // counted.
            Sound.ManualUpdate(0.02f);
            Sound.StopSound(id, notify: true);
        }
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void A_resting_frame_with_all_channels_busy_allocates_nothing()
    {
        int hum = _stage.Define("Hum", SoundType.Normal, ("hum.wav", 60));
        // Play answers 0 once no channel is free, and that ends the loop.
        while (Sound.Play(hum, null) != 0) { }
        _stage.Step(0.01f);
        // What the first frames after the start allocate is done with before counting begins.
        Sound.ManualUpdate(0.01f);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 10; i++) Sound.ManualUpdate(0.01f);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    /// <summary>
    /// Reads after each step, so the first value is that of a quarter of a second later and not
    /// that of the moment of the call.
    /// </summary>
    T[] Steps<T>(int count, Func<T> read) => [.. Enumerable.Range(0, count).Select(_ =>
    {
        _stage.Step(0.25f);
        return read();
    })];

    static bool Near(float a, float b) => MathF.Abs(a - b) < 1e-4f;
    static bool NearPair((float, float) a, (float, float) b) => Near(a.Item1, b.Item1) && Near(a.Item2, b.Item2);
}
