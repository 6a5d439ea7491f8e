using System;
using System.Collections.Generic;
using Morvek.Base;

namespace UniSound;

/// <summary>
/// Sounds that were asked for and have not begun: some wait for their time, some for their clip. Their ids count already: they can be stopped,
/// paused, and given a volume.
/// </summary>
sealed class PostQueue(UniSoundSystem system)
{
    const float NoDelay = 0.000001f;

    readonly List<PostSFXNode> _posts = new(32);

    /// <summary>The id that the sound will have; 0 when it will never sound.</summary>
    internal int Post(string? name, bool vital, float delay, PlaySettings? settings, float delaySpeed)
    {
        if (string.IsNullOrEmpty(name)) return 0;
        int soundId = system.IdToPlay(name);
        if (system.GetSFXInfo(soundId) is not { } effect) return 0;
        PlaySettings told = settings ?? new PlaySettings();
        if (told.type == SoundType.UnDefine) told.type = effect.soundType;
        if (!system.CanPlay(told.type)) return 0;
        // One that is just ending may hand its id on.
        if (system.FindInstInfo(told.reuseInstId) is { m_destroied: false } || Find(told.reuseInstId) != null)
        {
            ULogFile.Shared.instance.LogError("PostSound '{0}' with instId has already been taken: {1}", name, told.reuseInstId);
            told.reuseInstId = 0;
        }
        told.reuseInstId = UniSoundSystemCore.GenSFXInstID(told.reuseInstId);
        if (delay <= NoDelay && delaySpeed > 0 && system.WaitUntilFullyLoaded(soundId)) return system.Play(soundId, told);

        PostSFXNode post = PostSFXNode.Alloc();
        (post.soundId, post.settings, post.vital) = (soundId, told, vital);
        (post.delay, post.delaySpeed) = (Math.Max(delay, 0), Math.Max(delaySpeed, 0));
        _posts.Add(post);
        return told.reuseInstId;
    }

    internal PostSFXNode? Find(int id)
    {
        if (id == 0) return null;
        foreach (PostSFXNode post in _posts)
        {
            if (post.valid && post.settings.reuseInstId == id) return post;
        }
        return null;
    }

    /// <summary>
    /// Sounds that still wait are moved to the front by swapping: a listener that stops or pauses all of them finds each exactly once. What listeners ask
    /// for meanwhile comes to the end, and has its first turn in the next step.
    /// </summary>
    internal void Step(float seconds)
    {
        int kept = 0, count = _posts.Count;
        for (int i = 0; i < count; i++)
        {
            if (!Waits(_posts[i], seconds)) continue;
            (_posts[kept], _posts[i]) = (_posts[i], _posts[kept]);
            kept++;
        }
        for (int i = kept; i < count; i++) PostSFXNode.Free(_posts[i]);
        _posts.RemoveRange(kept, count - kept);
    }

    /// <summary>Whether the sound still waits; otherwise it begins here. The delay stands still during a pause.</summary>
    bool Waits(PostSFXNode post, float seconds)
    {
        if (!post.valid) return false;
        if (post.pauses != PauseReasons.None) return true;
        if (post.delay > 0 || (post.vital && !system.WaitUntilFullyLoaded(post.soundId)))
        {
            post.delay -= post.delaySpeed * seconds;
            return true;
        }
        (int soundId, PlaySettings settings) = (post.soundId, post.settings);
        // From here on the id stands for the playing sound, also for its listener.
        post.MarkToDelete();
        try
        {
            system.Play(soundId, settings);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        return false;
    }

    /// <summary>Sounds that a listener asks for meanwhile are not stopped.</summary>
    internal void StopAll(Predicate<PostSFXNode> match)
    {
        int count = _posts.Count;
        for (int i = 0; i < count; i++)
        {
            if (_posts[i].valid && match(_posts[i])) _posts[i].Stop(true);
        }
    }

    internal void SuspendAll(bool isSuspended)
    {
        int count = _posts.Count;
        for (int i = 0; i < count; i++)
        {
            if (_posts[i].valid) _posts[i].Suspend(isSuspended);
        }
    }

    internal void PauseAll(bool pause, bool isManual, SoundTypeMask mask, uint tag)
    {
        int count = _posts.Count;
        for (int i = 0; i < count; i++)
        {
            PostSFXNode post = _posts[i];
            if (post.valid && (tag == 0 || post.settings.tag == tag) && ConstDefine.SoundTypeMaskMatch(post.settings.type, mask)) post.Pause(pause, isManual);
        }
    }
}
