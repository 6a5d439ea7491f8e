using System;
using Morvek.Base;

namespace UniSound;

/// <summary>A sound that was asked for and waits for its time or its clip. Reused.</summary>
sealed class PostSFXNode
{
    internal int paused;
    /// <summary>0 once the sound was cancelled; the next step removes it from the queue.</summary>
    internal int soundId;
    internal float delay;
    /// <summary>How fast the delay passes; 0 stops it.</summary>
    internal float delaySpeed = 1;
    /// <summary>Waits for its clip, however long that takes.</summary>
    internal bool vital;
    internal PlaySettings settings;

    static PostSFXNode()
    {
        SimplePool<PostSFXNode>.CreateInstance = static () => new PostSFXNode();
        SimplePool<PostSFXNode>.CtorFunc = static post => post.Reset();
    }

    internal bool valid => soundId != 0;

    internal static PostSFXNode Alloc() => SimplePool<PostSFXNode>.sharedInstance.Allocate()!;

    internal static void Free(PostSFXNode? post) => SimplePool<PostSFXNode>.sharedInstance.Free(ref post);

    internal void Stop(bool isManual)
    {
        UniSoundSystemCore.SoundFXListener? listener = settings.callback;
        MarkToDelete();
        Notify(listener, SFXCallbackMsgType.Stop, isManual);
    }

    internal void MarkToDelete() => (soundId, delay, settings) = (0, -1, default);

    internal void Pause(bool pause, bool isManual)
    {
        int before = paused;
        paused = Math.Max(0, before + (pause ? 1 : -1));
        if (before == 0 && pause) Notify(settings.callback, SFXCallbackMsgType.Pause, isManual);
        else if (before == 1 && !pause) Notify(settings.callback, SFXCallbackMsgType.Resume, isManual);
    }

    static void Notify(UniSoundSystemCore.SoundFXListener? listener, SFXCallbackMsgType type, bool isManual) =>
        UniSoundSystemCore.Notify(listener, null, type, isManual);

    void Reset() => (paused, soundId, delay, delaySpeed, vital, settings) = (0, 0, 0, 1, false, default);
}
