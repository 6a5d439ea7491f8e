/*
 * Checks the sound components and some smaller data components on one scene object, with bundles
 * installed for their assets. The constructor readies the UniSound cache and system; tests then
 * show, hide or despawn the object, step the host where time matters, and read the outcome from
 * the component or from the sources of the shared sound system. The switch
 * GOA_PlaySFX.globalEnabled is static, so turning it off would reach into later tests if Dispose
 * did not set it back.
 */
using System;
using System.Collections.Generic;
using Engine;
using Game.Tests.Packages;
using GOActions;
using UniSound;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

public sealed class BankTests : IDisposable
{
    readonly InstalledBundles _bundles = new();
    readonly SceneParts _scene = new();

    public BankTests()
    {
        UniSoundBufferEx.InitializeCache();
        UniSoundSystem.Initialize()!.Reload();
    }

    public void Dispose()
    {
        GOA_PlaySFX.globalEnabled = true;
        _scene.Dispose();
        _bundles.Dispose();
    }

    /// <summary>
    /// The one clip can be asked for by its path, by the alias "other" or, in GetClip, by its
    /// sub-asset name.
    /// </summary>
    GOU_AudioClipBank AddBank(string sound, string clip) => _scene.Add<GOU_AudioClipBank>(("m_autoLoad", true), ("m_unloadWhenDisabled", true),
        ("m_clips", new List<GOU_AudioClipBank.ClipRef> { new() { alias = "other", pathRef = new() { path = sound, subAssetName = clip } } }));

    [Fact]
    public void Clips_are_there_while_their_object_is_unless_such_sounds_are_off()
    {
        GOA_PlaySFX.globalEnabled = false;
        GOU_AudioClipBank bank = AddBank("Step", "Step2");
        _scene.Appear();
        Assert.Equal((false, false), (bank.isFullLoaded, bank.IsLoaded("Step")));
        // No second appearance follows: turning the switch on is enough for the bank to count as
        // loaded.
        GOA_PlaySFX.globalEnabled = true;
        Assert.Equal((true, true, true, false), (bank.isFullLoaded, bank.IsLoaded("Step"), bank.IsLoaded("other"), bank.IsLoaded("Step2")));
        Assert.NotNull(bank.GetClip("Step2"));
        _scene.Object.SetActive(false);
        // Hiding unloads the clip but keeps its entry, so audioCount stays 1.
        Assert.Equal((false, 1), (bank.isFullLoaded, bank.audioCount));
    }

    [Fact]
    public void A_sound_plays_when_its_object_appears_and_the_switch_silences_it()
    {
        var player = _scene.Add<GOA_PlaySFX>(("m_name", "Fire"), ("m_delay", 0.5f));
        _scene.Appear();
        Assert.True(player.IsPendingOrPlaying());
        for (int i = 0; i < 4; i++) _scene.Host.Step(0.2);
        // At 0.8 s the delay of 0.5 s is over, so the same check now covers a sound that plays and
        // no longer one that waits.
        Assert.True(player.IsPendingOrPlaying());
        player.Stop();
        Assert.False(player.IsPendingOrPlaying());
        GOA_PlaySFX.globalEnabled = false;
        player.Play();
        Assert.False(player.IsPendingOrPlaying());
    }

    [Fact]
    public void A_loop_is_heard_once_and_ends_with_its_object()
    {
        _scene.Add<GOA_PlaySFX>(("m_name", "Fire"));
        for (int i = 0; i < 3; i++)
        {
            _scene.Appear();
            _scene.Host.Step(0.2);
        }
        // Fetched once and read again after later steps, which works because the slots show the
        // present state of their sources.
        List<UniSoundSystemCore.AudioSourceRef> sources = UniSoundSystem.sharedInstance!.core.GetAudioSourceContainer();
        Assert.Single(sources.FindAll(static slot => slot.source.isPlaying));
        _scene.Object.SetActive(false);
        _scene.Host.Step(0.2);
        Assert.DoesNotContain(sources, static slot => slot.source.isPlaying);
        _scene.Object.SetActive(true);
        _scene.Host.Step(0.2);
        Assert.Single(sources.FindAll(static slot => slot.source.isPlaying));
        // The object stays active here, so it is the message that ends the loop and not the
        // hiding.
        _scene.Object.Broadcast("OnDespawned");
        _scene.Host.Step(0.2);
        Assert.DoesNotContain(sources, static slot => slot.source.isPlaying);
    }

    /// <summary>It used to crackle on when the game went on after a pause.</summary>
    [Theory]
    [InlineData("hide pause resume")]
    [InlineData("pause hide resume")]
    [InlineData("suspend hide wake")]
    [InlineData("hide suspend show")]
    public void The_loop_of_a_hidden_object_rests_whatever_else_goes_on(string events)
    {
        _scene.Add<GOA_PlaySFX>(("m_name", "Fire"), ("m_playAutomatically", false)).Play();
        _scene.Object.SetActive(true);
        UniSoundSystem sounds = UniSoundSystem.sharedInstance!;
        foreach (string step in events.Split(' '))
        {
            if (step is "hide" or "show") _scene.Object.SetActive(step == "show");
            else if (step == "pause") sounds.PauseAll(true, SoundTypeMask.All, 0);
            else if (step == "resume") sounds.UnPauseAll(true, SoundTypeMask.All, 0);
            else if (step == "suspend") sounds.SuspendSystem();
            else sounds.ResumeSystem();
        }
        // In three rows the object is hidden at this point; after "hide suspend show" it is
        // visible, and the suspended system keeps it silent.
        Assert.False(IsHeard());
        // One of these two calls lifts what still holds the loop back, and its return shows that
        // it was held and not ended.
        _scene.Object.SetActive(true);
        sounds.ResumeSystem();
        Assert.True(IsHeard());

        bool IsHeard() => sounds.core.GetAudioSourceContainer().Exists(static slot => slot.source.isPlaying);
    }

    [Fact]
    public void A_loop_that_finds_no_free_channel_when_its_object_is_seen_again_goes_on()
    {
        _scene.Add<GOA_PlaySFX>(("m_name", "Fire"));
        _scene.Appear();
        UniSoundSystem sounds = UniSoundSystem.sharedInstance!;
        // Looping fillers keep their channels, so PlayByName returns 0 once none is left, and that
        // 0 ends the while.
        while (sounds.PlayByName("Step", new PlaySettings { loop = true }) != 0) { }
        _scene.Appear();
        Assert.True(sounds.IsSFXPlaying("Fire"));
    }

    [Fact]
    public void The_next_user_of_an_object_has_nothing_to_do_with_the_sound_of_the_last_one()
    {
        var player = _scene.Add<GOA_PlaySFX>(("m_name", "Lantern"), ("m_playAutomatically", false));
        _scene.Appear();
        player.Play();
        _scene.Object.Broadcast("OnDespawned");
        Assert.False(player.IsPendingOrPlaying());
    }

    /// <summary>It used to begin in the pool, and nobody ended it.</summary>
    [Fact]
    public void A_loop_that_has_yet_to_begin_does_not_once_its_object_is_gone()
    {
        var player = _scene.Add<GOA_PlaySFX>(("m_name", "Fire"), ("m_delay", 0.5f));
        _scene.Appear();
        // No step lies between appearing and this message, so the 0.5 s of delay are still
        // running.
        _scene.Object.Broadcast("OnDespawned");
        Assert.False(player.IsPendingOrPlaying());
    }

    [Fact]
    public void A_sound_of_a_bank_is_played_by_either_of_its_names()
    {
        GOU_AudioClipBank bank = AddBank("Step", "Step2");
        var player = _scene.Add<GOA_PlaySFX>(("m_audioClipBank", bank));
        _scene.Appear();
        foreach (string name in (string[])["Step", "other"])
        {
            player.PlayByName(name);
            Assert.True(player.IsPendingOrPlaying());
            player.Stop();
        }
    }

    [Fact]
    public void A_name_that_nobody_knows_is_reported()
    {
        using var notes = new LogNotes();
        var player = _scene.Add<GOA_PlaySFX>();
        _scene.Appear();
        player.PlayByName("Trumpet");
        Assert.Equal(["Play SFX with name 'Trumpet' failed."], notes.TakeErrors());
    }

    [Fact]
    public void Assets_of_any_kind_are_loaded_where_they_exist()
    {
        var bank = _scene.Add<GOU_GenericAssetBank>();
        GOU_GenericAssetBank.GenericAssetRef missing =
            new() { m_pathReference = new() { fullPath = "Assets/RawAssets/nothing.png", assetType = "Engine.Texture2D" } };
        bank.AddGenericAssetRef(missing);
        bank.AddGenericAssetRef(missing);
        bank.ReloadAll();
        // The repeated entry counts once. A file that does not exist leaves isFullLoaded true, and
        // isAllLoaded is the one that tells of the gap.
        Assert.Equal((1, true, false), (bank.genericAssetCount, bank.isFullLoaded, bank.isAllLoaded));
    }

    [Fact]
    public void Data_of_an_object_is_kept_as_text_that_can_be_read()
    {
        var data = _scene.Add<GOU_JSONObject>(("m_jsonSource", "{\"a\": 1}"));
        Assert.Equal(1, data.jsonObject!["a"]!.Integer);
        Assert.Equal((false, false, true), (data.Save("{", false), data.Save("null", false), data.Save("{\"a\":2}", true)));
        // A save leaves the object in use alone: it reads 1 until Reload brings the 2. The refused
        // texts, one broken and one that is no object, have left nothing behind.
        Assert.Equal(1, data.jsonObject["a"]!.Integer);
        Assert.True(data.Reload());
        Assert.Equal(2, data.jsonObject["a"]!.Integer);
    }

    [Fact]
    public void An_object_tells_the_plane_on_which_it_lies()
    {
        _scene.Object.transform.position = new Vector3(5, 2, 0);
        var plane = _scene.Add<GOU_VisualPlane>();
        // Normal and distance: for the point (5, 2, 0), 0*5 + 1*2 + 0*0 - 2 = 0, so the shift
        // along x does not matter.
        Assert.Equal(new Vector4(0, 1, 0, -2), plane.GetProperty("plane").Get<Vector4>());
        Assert.False(plane.GetProperty("place").HasValue);
    }
}
