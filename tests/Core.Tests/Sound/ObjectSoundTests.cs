/*
 * Checks sounds held by an SFXPlayer: queueing, following, handing over, and what becomes of them
 * when their object is hidden, pooled or destroyed, as well as references to sounds by asset path.
 * SoundStage replaces the real sound output; a test defines sounds with file names and lengths
 * there and moves time on with Step. A player's container has to be updated separately, before the
 * step, for queued sounds and positions to advance.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using UniSound;
using ZUVovadar;

namespace Morvek.Tests.Sound;

/// <summary>Sounds that somebody holds, and those that belong to an object.</summary>
public sealed class ObjectSoundTests : IDisposable
{
    readonly SoundStage _stage = new();
    readonly GameObject _owner = new();

    public void Dispose()
    {
        EngineObject.DestroyImmediate(_owner);
        _stage.Dispose();
    }

    [Fact]
    public void Queued_sounds_play_one_after_the_other_each_after_its_delay()
    {
        foreach (string name in (string[])["One", "Two"]) _stage.Define(name, SoundType.Normal, ($"{name}.wav", 0.5f));
        SFXPlayer player = _owner.AddComponent<SFXPlayer>();
        player.SetSequenceMode(true);
        // The second sound is queued to start 0.35 s after the first has ended.
        Assert.True(player.Play("One", false) && player.bindSFXContainer.AddSeqNode("Two", 0.35f, false));
        // A queued sound counts as not finished before it has started; a name the player does not
        // know counts as finished.
        Assert.Equal((false, false, true), (player.IsFinished("One"), player.IsFinished("Two"), player.IsFinished("Three")));
        string heard = "";
        for (int i = 0; i < 16; i++)
        {
            player.bindSFXContainer.Update(0.1f);
            heard += _stage.System.IsSFXPlaying("One") ? '1' : _stage.System.IsSFXPlaying("Two") ? '2' : '.';
            _stage.Step(0.1f);
        }
        // One character for each step of 0.1 s: about five for the first sound, three or four of
        // silence for the delay, and five for the second. The ranges leave room for rounding and
        // for the step in which a change is noticed.
        Assert.Matches("^1{4,6}[.]{2,5}2{4,6}[.]*$", heard);
        Assert.True(player.IsFinished("Two"));
    }

    /// <summary>The first sound with a file of that name used to be taken.</summary>
    [Theory]
    [InlineData("Assets/Resources/Sound/Cave/Step.wav", "InCave")]
    [InlineData("Assets/Resources/Sound/Wood/Step.wav", "InWood")]
    [InlineData("Assets/Resources/Sound/Pond/Step.wav", "Step")]
    public void A_clip_is_told_from_others_of_its_name_by_its_folder(string clip, string sound)
    {
        _stage.Define("InWood", SoundType.Normal, ("Sound/Wood/Step.wav", 1));
        _stage.Define("InCave", SoundType.Normal, ("Sound/Cave/Step.wav", 1));
        AssetReferencePath made = AssetReferencePath.CreateFromFullPath(clip);
        // Both sounds have a file named Step.wav, so the folder decides. No sound is defined for
        // the Pond folder, and the bare file name is used there.
        Assert.Equal((sound, "Step"), (made.path, made.subAssetName));
        // A bare name gives no folder to go by, and the sound defined first is taken.
        Assert.Equal((true, "InWood"), AssetReferencePath.GetSFXHandleName("Step"));
    }

    [Fact]
    public void A_sound_follows_its_object_and_goes_on_with_whom_it_was_given_to()
    {
        _stage.Define("Hum", SoundType.Normal, ("hum.wav", 60));
        UniSoundFX hum = _stage.System.GetSFXInfo(_stage.System.GetSFXID("Hum"))!;
        (hum.is3D, hum.minDist, hum.maxDist) = (true, 1, 10);
        SFXPlayer first = _owner.AddComponent<SFXPlayer>(), second = new GameObject().AddComponent<SFXPlayer>();
        second.transform.position = new Vector3(5, 0, 0);
        Assert.True(first.Play("Hum", true));
        // The playing sound passes to the second player, whose next update moves the audio source
        // to x = 5. From then on the first player reports it as finished.
        first.Swap(second);
        second.bindSFXContainer.Update(0.1f);
        _stage.Step(0.1f);
        SoundFXInstance playing = Assert.Single(_stage.System.core.GetAllSFXInstances(null)!);
        Assert.Equal(new Vector3(5, 0, 0), playing.ChannelAt(0)!.audioSource!.transform.position);
        Assert.Equal((true, false), (first.IsFinished("Hum"), second.IsFinished("Hum")));
        second.StopAll();
        Assert.True(second.IsFinished("Hum"));
        // Dispose destroys only _owner, so the second object has to be removed here.
        EngineObject.DestroyImmediate(second.gameObject);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void With_its_object_a_sound_ends_that_would_go_on_for_ever(bool isPooled)
    {
        foreach (string name in (string[])["Hum", "Bell"]) _stage.Define(name, SoundType.Normal, ($"{name}.wav", 2));
        _stage.System.GetSFXInfo(_stage.System.GetSFXID("Hum"))!.samples[0].playType = SoundPlayType.Loop;
        SFXPlayer player = _owner.AddComponent<SFXPlayer>();
        Assert.True(player.Play("Hum", false) && player.Play("Bell", false));
        // Going back to the pool, told by the OnDespawned message, and destroying the component
        // must have the same effect: the loop stops, while the bell, which ends by itself, rings
        // on.
        if (isPooled) _owner.Broadcast("OnDespawned");
        else EngineObject.DestroyImmediate(player);
        Assert.Equal((false, true), (_stage.System.IsSFXPlaying("Hum"), _stage.System.IsSFXPlaying("Bell")));
    }

    [Fact]
    public void The_loop_of_a_hidden_object_rests_and_its_next_user_finds_a_new_player()
    {
        foreach (string name in (string[])["Hum", "Bell"]) _stage.Define(name, SoundType.Normal, ($"{name}.wav", 60));
        _stage.System.GetSFXInfo(_stage.System.GetSFXID("Hum"))!.samples[0].playType = SoundPlayType.Loop;
        SFXPlayer player = _owner.AddComponent<SFXPlayer>();
        Assert.True(player.Play("Hum", false) && player.Play("Bell", false));
        _owner.SetActive(false);
        // Hiding the object silences only the loop; showing it again brings the loop back.
        Assert.Equal(["Bell.wav"], Heard());
        _owner.SetActive(true);
        Assert.Equal(["Hum.wav", "Bell.wav"], Heard());

        // Sequence mode is switched on before the object is despawned. Its next user did not ask
        // for it and must hear both sounds together, not one behind the other.
        player.SetSequenceMode(true);
        _owner.Broadcast("OnDespawned");
        Assert.True(player.Play("Hum", false) && player.Play("Bell", false));
        Assert.Equal(["Hum.wav", "Bell.wav"], Heard());

        // The names come in the order of the audio sources in the container, not in the order in
        // which the sounds were started.
        string[] Heard() => [.. _stage.System.core.GetAudioSourceContainer().Where(static slot => slot.source.isPlaying).Select(static slot => slot.source.clip!.name)];
    }

    [Fact]
    public void A_reference_to_a_sound_tells_when_its_samples_are_there_and_finds_the_one_that_was_asked_for()
    {
        Action? lateUpdate = null;
        // Catches the late-update callback so that the test can call it by hand. The comparison
        // with null gives true, which reports the registration as successful.
        EngineUtils.SetGlobalLateUpdateRegister([(action, _) => (lateUpdate += action) != null, static (_, _) => true]);
        // Loading stays pending until FinishLoading is called, which makes the state in between
        // visible.
        _stage.IsSlow = true;
        _stage.Define("Step", SoundType.Normal, ("left.wav", 1), ("right.wav", 1));
        int heard = 0;
        AssetReference? step = AssetLoader.LoadSFX("Step", "right.wav", async: true, (_, _) => heard++),
            lost = AssetLoader.LoadSFX("Step", null, async: true, (_, _) => heard++);
        // This reference is deleted while it is still loading, so its callback must not come:
        // heard ends at 1, not at 2.
        AssetReference.Delete(ref lost);
        Step();
        Assert.Equal((0, true, false), (heard, step!.isLoading, step.isLoaded));
        _stage.FinishLoading();
        Step();
        // Both samples are loaded as sub-assets, and audioClip is the one that was asked for, not
        // the first.
        Assert.Equal((1, false, "right.wav", 2), (heard, step.isLoading, step.audioClip?.name, step.subAssets?.Count));

        // A sweep must leave the samples alone while a reference holds them; after its deletion
        // the same sweep removes them.
        UniSoundBuffer.Sweep(true);
        Assert.True(UniSoundBuffer.IsExist("left.wav"));
        AssetReference.Delete(ref step);
        UniSoundBuffer.Sweep(true);
        Assert.False(UniSoundBuffer.IsExist("left.wav"));
        Assert.Null(AssetLoader.LoadSFX("Nothing", null, async: false));
        EngineUtils.SetGlobalLateUpdateRegister(null);

        // Runs several rounds because loading and its callback need not complete within a single
        // one. lateUpdate is set only once something has registered, so a load has to come first.
        void Step()
        {
            for (int i = 0; i < 3; i++)
            {
                _stage.Step(0.1f);
                lateUpdate!();
            }
        }
    }
}
