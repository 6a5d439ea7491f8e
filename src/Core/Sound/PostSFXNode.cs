/*
 * Holds one queued sound until PostQueue starts it or drops it. The queue fills the fields after
 * Alloc, counts the delay down in its steps and hands the node back through Free. Stopping only
 * clears the node, so it stays in the list until the next step.
 */
using Morvek.Base;

namespace UniSound;

/// <summary>A sound that was asked for and waits for its time or its clip. Reused.</summary>
sealed class PostSFXNode
{
    internal PauseReasons pauses;
    /// <summary>0 once the sound was cancelled; the next step removes it from the queue.</summary>
    internal int soundId;
    /// <summary>
    /// Seconds left at speed 1; with delaySpeed 0.5, a delay of 1 takes 2 seconds.
    /// </summary>
    internal float delay;
    /// <summary>How fast the delay passes; 0 stops it.</summary>
    internal float delaySpeed = 1;
    /// <summary>Waits for its clip, however long that takes.</summary>
    internal bool vital;
    internal PlaySettings settings;

    /// <summary>
    /// Runs before the first Alloc, so the pool has its delegates by then.
    /// </summary>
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
        // Taken first, because MarkToDelete wipes settings and the callback with them.
        UniSoundSystemCore.SoundFXListener? listener = settings.callback;
        MarkToDelete();
        Notify(listener, SFXCallbackMsgType.Stop, isManual);
    }

    internal void MarkToDelete() => (soundId, delay, settings) = (0, -1, default);

    /// <summary>
    /// Keeps only Hidden from the old reasons, so either call also ends a suspension.
    /// </summary>
    internal void Pause(bool pause, bool isManual) => Change(pauses & PauseReasons.Hidden | (pause ? PauseReasons.Asked : PauseReasons.None), isManual);

    internal void Hide(bool isHidden) => Change(isHidden ? pauses | PauseReasons.Hidden : pauses & ~PauseReasons.Hidden, false);

    internal void Suspend(bool isSuspended)
    {
        // A sound already paused by Asked is not suspended, so lifting the suspension leaves it
        // paused.
        if (!isSuspended) Change(pauses & ~PauseReasons.Suspended, true);
        else if ((pauses & PauseReasons.Asked) == 0) Change(pauses | PauseReasons.Suspended, true);
    }

    void Change(PauseReasons reasons, bool isManual)
    {
        (bool wasPaused, bool isPaused) = (pauses != PauseReasons.None, reasons != PauseReasons.None);
        pauses = reasons;
        // Tells the listener only when the first reason comes or the last one goes: Hidden to
        // Hidden plus Asked is silent.
        if (wasPaused != isPaused) Notify(settings.callback, isPaused ? SFXCallbackMsgType.Pause : SFXCallbackMsgType.Resume, isManual);
    }

    static void Notify(UniSoundSystemCore.SoundFXListener? listener, SFXCallbackMsgType type, bool isManual) =>
        UniSoundSystemCore.Notify(listener, null, type, isManual);

    void Reset() => (pauses, soundId, delay, delaySpeed, vital, settings) = (PauseReasons.None, 0, 0, 1, false, default);
}
