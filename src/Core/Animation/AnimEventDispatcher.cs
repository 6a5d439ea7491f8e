/*
 * Stands between animation clips and the game: a clip's call only notes an event, and
 * HandleEventQueue later hands the events on in the order they were noted, each first to the
 * listeners in its slot and then to the target. Events are noted only while a target is set, and
 * OnSpawned clears it, so it must be set after spawning. The events come from AnimEventPool and go
 * back there once they are handled or abandoned. Scripts join a slot through an AddEventHandler
 * method and leave it with the handle they got. Despawning drops the target, the waiting events
 * and the listeners together.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using Engine;
using Morvek.Base;
using Morvek.Core;
using NativeLua;

namespace DarAdiva;

/// <summary>
/// Queues the events of its object's animations until the game handles them, so that their effects come at one known place of the frame.
/// </summary>
public class AnimEventDispatcher : CachedBehaviour, ISpawnable
{
    /// <summary>More of them are lost: where nobody handles events, they must not fill the memory.</summary>
    const int MostQueued = 200;
    /// <summary>
    /// A queue that grew past this during one use is cut back at the next spawn, so that a pooled
    /// object does not hold on to the room of its busiest moment.
    /// </summary>
    const int KeptCapacity = 10;
    /// <summary>What is left waits for the next pass: listeners that cause an event at each event must not hold the frame.</summary>
    const int MostHandled = 1000;

    readonly Queue<AnimEvent> _eventQueue = [];
    /// <summary>
    /// True while a pass runs. Without it, a listener that calls HandleEventQueue would start a
    /// nested pass, and later events would be handled before the current one is finished.
    /// </summary>
    bool _isHandling;

    /// <summary>
    /// A slot is null while nobody listens. Each has a delegate type of its own, even where the
    /// parameters are the same, and Remove relies on that to tell the handles of different events
    /// apart.
    /// </summary>
    internal OnAnimEvent_ActionBegin? slot_OnAnimEvent_ActionBegin;
    internal OnAnimEvent_ActionEnd? slot_OnAnimEvent_ActionEnd;
    internal OnAnimEvent_AnimEnd? slot_OnAnimEvent_AnimEnd;
    internal OnAnimEvent_Missile? slot_OnAnimEvent_Missile;
    internal OnAnimEvent_Hit? slot_OnAnimEvent_Hit;
    /// <summary>Kept for scripts that listen; no animation tells of blades.</summary>
    internal OnAnimEvent_BladeBegin? slot_OnAnimEvent_BladeBegin;
    internal OnAnimEvent_BladeEnd? slot_OnAnimEvent_BladeEnd;
    internal OnAnimEvent_PlaySFX? slot_OnAnimEvent_PlaySFX;
    internal OnAnimEvent_PlayVFX? slot_OnAnimEvent_PlayVFX;
    internal OnAnimEvent_FootStep? slot_OnAnimEvent_FootStep;
    internal OnAnimEvent_Command? slot_OnAnimEvent_Command;
    internal OnAnimEvent_CameraShake? slot_OnAnimEvent_CameraShake;
    internal OnAnimEvent_CameraZoom? slot_OnAnimEvent_CameraZoom;
    internal OnAnimEvent_SetLayer? slot_OnAnimEvent_SetLayer;
    internal OnAnimEvent_StopVFX? slot_OnAnimEvent_StopVFX;

    /// <summary>Without a target, no event is noted.</summary>
    public IAnimEventInterface? target { get; set; }

    /// <summary>
    /// An event that is being handled has left the queue and does not count.
    /// </summary>
    internal int QueuedCount => _eventQueue.Count;

    /// <summary>Calls listeners and target for everything noted, also for what they cause on the way.</summary>
    public void HandleEventQueue()
    {
        // A listener may ask for the rest; the pass that called it comes to that.
        if (target == null || _isHandling) return;
        _isHandling = true;
        // An event that is being handled is in the queue no more: its object may go back to the pool meanwhile, and serve again.
        for (int left = MostHandled; left > 0 && _eventQueue.TryDequeue(out AnimEvent? e); left--)
        {
            try
            {
                // The target is read anew for each event, so one that is set during the pass gets
                // the events still waiting. An exception ends only this event: the listeners after
                // the failing one and the target miss it, and the pass goes on with the next.
                Dispatch(e, target);
            }
            catch (Exception failure)
            {
                GlobalStatus.Drop(failure);
            }
            // Runs after a failure too, so the event goes back exactly once. It must not come
            // earlier, because Dispatch reads the event's values up to its last call.
            AnimEventPool.Destroy(e);
        }
        // Events can be left here when the limit was reached. With 3 waiting and a listener that
        // causes one more at each, 1000 are handled and 3 still wait for the next call.
        _isHandling = false;
    }

    /// <summary>
    /// Starts a new use without target or events. Listeners are not touched here, since Release
    /// took them off when the last use ended.
    /// </summary>
    public virtual void OnSpawned()
    {
        Abandon();
        // TrimExcess throws for a capacity below the count, so the queue must have been emptied
        // first, as Abandon did.
        if (_eventQueue.Capacity > KeptCapacity) _eventQueue.TrimExcess(KeptCapacity);
    }

    public virtual void OnDespawned() => Release();
    protected override void OnFinish() => Release();

    /// <summary>
    /// Serves both ends of an object, going back to the pool and being finished. It may run inside
    /// a pass, from a listener; the pass then finds the queue empty and stops.
    /// </summary>
    void Release()
    {
        Abandon();
        ClearAllSigSlots();
    }

    /// <summary>
    /// Ends the current use but keeps the listeners. The waiting events go back to the pool before
    /// the queue forgets them, and with no target Note takes no new ones.
    /// </summary>
    void Abandon()
    {
        target = null;
        foreach (AnimEvent e in _eventQueue) AnimEventPool.Destroy(e);
        _eventQueue.Clear();
    }

    /// <summary>
    /// Describes a clip's event for people to read. Arguments that are zero or empty are left out:
    /// a call of OnHit with 2 shows arg_i = 2, while one with 0 shows no arg_i at all.
    /// </summary>
    public static string ToString(AnimationEvent e)
    {
        using var text = new TextBuilder();
        text.Append("{ time = ");
        text.Append(e.time);
        text.Append($", func = \"{e.function}\"");
        if (e.intValue != 0) text.AppendFormat(", arg_i = {0}", e.intValue);
        if (!string.IsNullOrEmpty(e.text)) text.Append($", arg_s = \"{e.text}\"");
        if (e.floatValue != 0) text.AppendFormat(", arg_f = {0}", e.floatValue);
        text.Append(" }");
        return text.ToString();
    }

    // Animation clips call these by their names.

    public void OnActionBegin() => Note(AnimEventId.ActionBegin);
    public void OnActionEnd() => Note(AnimEventId.ActionEnd);
    public void OnAnimEnd() => Note(AnimEventId.AnimEnd);
    /// <summary>
    /// The clip's number travels in intValue and its text in stringValue; Dispatch must read back
    /// the same one that is filled here.
    /// </summary>
    public void OnHit(int index) => Note(AnimEventId.Hit, index);
    public void OnMissile(int index) => Note(AnimEventId.Missile, index);
    public void OnPlaySFX(string name) => Note(AnimEventId.PlaySFX, 0, name);
    public void OnPlayVFX(string name) => Note(AnimEventId.PlayVFX, 0, name);
    public void OnStopVFX(int index) => Note(AnimEventId.StopVFX, index);
    public void OnFootStep() => Note(AnimEventId.FootStep);
    public void OnCommand(string cmd) => Note(AnimEventId.Command, 0, cmd);
    public void OnCameraShake(int shakeId) => Note(AnimEventId.CameraShake, shakeId);
    public void OnCameraZoom(int zoomId) => Note(AnimEventId.CameraZoom, zoomId);

    /// <param name="info">A layer's number and the path of an object, as in "8 body/head".</param>
    public void OnSetLayer(string info)
    {
        // Note checks the target as well; asking here already spares splitting a text that nobody
        // would get.
        if (target == null || string.IsNullOrEmpty(info)) return;
        // "8 body/head" gives layer 8 and path "body/head". The path ends at the next space, and
        // further words are ignored.
        string[] parts = info.Split(' ');
        // A text without a path, such as "8", or without a leading number, such as "x body", notes
        // nothing. The invariant culture keeps the result independent of the device's language.
        // The range of the layer is not checked.
        if (parts.Length >= 2 && int.TryParse(parts[0], NumberStyles.Integer, CultureInfo.InvariantCulture, out int layer))
            Note(AnimEventId.SetLayer, layer, parts[1]);
    }

    /// <summary>
    /// The one way into the queue, so the rules about the target and the limit hold for every kind
    /// of event.
    /// </summary>
    void Note(AnimEventId id, int number = 0, string text = "")
    {
        // When 200 are waiting, the newcomer is dropped and the older ones keep their places.
        if (target == null || _eventQueue.Count == MostQueued) return;
        // Create gives the event a new guid. Destroy takes a guid of 0 to mean that the event is
        // back in the pool, so an event must come from here to be returned properly.
        AnimEvent e = AnimEventPool.Create();
        (e.id, e.intValue, e.stringValue) = (id, number, text);
        _eventQueue.Enqueue(e);
    }

    public delegate void OnAnimEvent_ActionBegin();
    public delegate void OnAnimEvent_ActionEnd();
    public delegate void OnAnimEvent_AnimEnd();
    public delegate void OnAnimEvent_Missile(int index);
    public delegate void OnAnimEvent_Hit(int index);
    public delegate void OnAnimEvent_BladeBegin();
    public delegate void OnAnimEvent_BladeEnd();
    public delegate void OnAnimEvent_PlaySFX(string name);
    public delegate void OnAnimEvent_PlayVFX(string name);
    public delegate void OnAnimEvent_FootStep();
    public delegate void OnAnimEvent_Command(string cmd);
    public delegate void OnAnimEvent_CameraShake(int shakeId);
    public delegate void OnAnimEvent_CameraZoom(int zoomId);
    public delegate void OnAnimEvent_SetLayer(int layerId, string path);
    public delegate void OnAnimEvent_StopVFX(int index);

    /// <summary>
    /// A slot added to the class must be cleared here too, or its listeners would live on into the
    /// object's next use. A script that still holds a handle may pass it to its Remove method
    /// afterwards; that only disposes the handle.
    /// </summary>
    public void ClearAllSigSlots()
    {
        (slot_OnAnimEvent_ActionBegin, slot_OnAnimEvent_ActionEnd, slot_OnAnimEvent_AnimEnd) = (null, null, null);
        (slot_OnAnimEvent_Missile, slot_OnAnimEvent_Hit) = (null, null);
        (slot_OnAnimEvent_BladeBegin, slot_OnAnimEvent_BladeEnd) = (null, null);
        (slot_OnAnimEvent_PlaySFX, slot_OnAnimEvent_PlayVFX, slot_OnAnimEvent_StopVFX) = (null, null, null);
        (slot_OnAnimEvent_FootStep, slot_OnAnimEvent_Command, slot_OnAnimEvent_SetLayer) = (null, null, null);
        (slot_OnAnimEvent_CameraShake, slot_OnAnimEvent_CameraZoom) = (null, null);
    }

    /// <summary>
    /// Calls the listeners before the target. Target() is evaluated after they have run and
    /// compares the present target with the one from the start of the event: if a listener
    /// despawned the object, or it already serves another owner, the target's call is left out.
    /// </summary>
    void Dispatch(AnimEvent e, IAnimEventInterface? owner)
    {
        // A listener may end the object's use, and the next one has nothing to do with this event.
        IAnimEventInterface? Target() => target == owner ? owner : null;
        // An id without a case, such as Undefine, passes without effect. A new id needs a case
        // here besides its slot and its noting method.
        switch (e.id)
        {
            case AnimEventId.ActionBegin:
                slot_OnAnimEvent_ActionBegin?.Invoke();
                Target()?.OnAnimEvent_ActionBegin();
                break;
            case AnimEventId.ActionEnd:
                slot_OnAnimEvent_ActionEnd?.Invoke();
                Target()?.OnAnimEvent_ActionEnd();
                break;
            case AnimEventId.AnimEnd:
                slot_OnAnimEvent_AnimEnd?.Invoke();
                Target()?.OnAnimEvent_AnimEnd();
                break;
            case AnimEventId.Hit:
                slot_OnAnimEvent_Hit?.Invoke(e.intValue);
                Target()?.OnAnimEvent_Hit(e.intValue);
                break;
            case AnimEventId.Missile:
                slot_OnAnimEvent_Missile?.Invoke(e.intValue);
                Target()?.OnAnimEvent_Missile(e.intValue);
                break;
            case AnimEventId.PlaySFX:
                slot_OnAnimEvent_PlaySFX?.Invoke(e.stringValue);
                Target()?.OnAnimEvent_PlaySFX(e.stringValue);
                break;
            case AnimEventId.PlayVFX:
                slot_OnAnimEvent_PlayVFX?.Invoke(e.stringValue);
                Target()?.OnAnimEvent_PlayVFX(e.stringValue);
                break;
            case AnimEventId.FootStep:
                slot_OnAnimEvent_FootStep?.Invoke();
                Target()?.OnAnimEvent_FootStep();
                break;
            case AnimEventId.Command:
                slot_OnAnimEvent_Command?.Invoke(e.stringValue);
                Target()?.OnAnimEvent_Command(e.stringValue);
                break;
            case AnimEventId.CameraShake:
                slot_OnAnimEvent_CameraShake?.Invoke(e.intValue);
                Target()?.OnAnimEvent_CameraShake(e.intValue);
                break;
            case AnimEventId.CameraZoom:
                slot_OnAnimEvent_CameraZoom?.Invoke(e.intValue);
                Target()?.OnAnimEvent_CameraZoom(e.intValue);
                break;
            // The only event that uses both values, the layer from intValue and the path from
            // stringValue.
            case AnimEventId.SetLayer:
                slot_OnAnimEvent_SetLayer?.Invoke(e.intValue, e.stringValue);
                Target()?.OnAnimEvent_SetLayer(e.intValue, e.stringValue);
                break;
            case AnimEventId.StopVFX:
                slot_OnAnimEvent_StopVFX?.Invoke(e.intValue);
                Target()?.OnAnimEvent_StopVFX(e.intValue);
                break;
        }
    }

    // Functions of scripts that listen. Each gets a handle, by which it is taken off again.

    public object AddEventHandler_ActionBegin(LuaFunctor function) => Add(ref slot_OnAnimEvent_ActionBegin, function, l => () => l.luaFunc?.Invoke());
    public object AddEventHandler_ActionEnd(LuaFunctor function) => Add(ref slot_OnAnimEvent_ActionEnd, function, l => () => l.luaFunc?.Invoke());
    public object AddEventHandler_AnimEnd(LuaFunctor function) => Add(ref slot_OnAnimEvent_AnimEnd, function, l => () => l.luaFunc?.Invoke());
    /// <summary>
    /// The outer lambda gets the handle and returns the callback that goes into the slot. The
    /// callback looks up luaFunc at each call, so it does nothing once that is null.
    /// </summary>
    public object AddEventHandler_Missile(LuaFunctor function) => Add(ref slot_OnAnimEvent_Missile, function, l => index => l.luaFunc?.Invoke(index));
    public object AddEventHandler_Hit(LuaFunctor function) => Add(ref slot_OnAnimEvent_Hit, function, l => index => l.luaFunc?.Invoke(index));
    public object AddEventHandler_BladeBegin(LuaFunctor function) => Add(ref slot_OnAnimEvent_BladeBegin, function, l => () => l.luaFunc?.Invoke());
    public object AddEventHandler_BladeEnd(LuaFunctor function) => Add(ref slot_OnAnimEvent_BladeEnd, function, l => () => l.luaFunc?.Invoke());
    public object AddEventHandler_PlaySFX(LuaFunctor function) => Add(ref slot_OnAnimEvent_PlaySFX, function, l => name => l.luaFunc?.Invoke(name));
    public object AddEventHandler_PlayVFX(LuaFunctor function) => Add(ref slot_OnAnimEvent_PlayVFX, function, l => name => l.luaFunc?.Invoke(name));
    public object AddEventHandler_StopVFX(LuaFunctor function) => Add(ref slot_OnAnimEvent_StopVFX, function, l => index => l.luaFunc?.Invoke(index));
    public object AddEventHandler_FootStep(LuaFunctor function) => Add(ref slot_OnAnimEvent_FootStep, function, l => () => l.luaFunc?.Invoke());
    public object AddEventHandler_Command(LuaFunctor function) => Add(ref slot_OnAnimEvent_Command, function, l => cmd => l.luaFunc?.Invoke(cmd));
    public object AddEventHandler_CameraShake(LuaFunctor function) => Add(ref slot_OnAnimEvent_CameraShake, function, l => id => l.luaFunc?.Invoke(id));
    public object AddEventHandler_CameraZoom(LuaFunctor function) => Add(ref slot_OnAnimEvent_CameraZoom, function, l => id => l.luaFunc?.Invoke(id));
    public object AddEventHandler_SetLayer(LuaFunctor function) => Add(ref slot_OnAnimEvent_SetLayer, function, l => (id, path) => l.luaFunc?.Invoke(id, path));

    /// <summary>
    /// Takes the object that the matching AddEventHandler method returned, not the script's
    /// function itself.
    /// </summary>
    public bool RemoveEventHandler_ActionBegin(object? function) => Remove(ref slot_OnAnimEvent_ActionBegin, function);
    public bool RemoveEventHandler_ActionEnd(object? function) => Remove(ref slot_OnAnimEvent_ActionEnd, function);
    public bool RemoveEventHandler_AnimEnd(object? function) => Remove(ref slot_OnAnimEvent_AnimEnd, function);
    public bool RemoveEventHandler_Missile(object? function) => Remove(ref slot_OnAnimEvent_Missile, function);
    public bool RemoveEventHandler_Hit(object? function) => Remove(ref slot_OnAnimEvent_Hit, function);
    public bool RemoveEventHandler_BladeBegin(object? function) => Remove(ref slot_OnAnimEvent_BladeBegin, function);
    public bool RemoveEventHandler_BladeEnd(object? function) => Remove(ref slot_OnAnimEvent_BladeEnd, function);
    public bool RemoveEventHandler_PlaySFX(object? function) => Remove(ref slot_OnAnimEvent_PlaySFX, function);
    public bool RemoveEventHandler_PlayVFX(object? function) => Remove(ref slot_OnAnimEvent_PlayVFX, function);
    public bool RemoveEventHandler_StopVFX(object? function) => Remove(ref slot_OnAnimEvent_StopVFX, function);
    public bool RemoveEventHandler_FootStep(object? function) => Remove(ref slot_OnAnimEvent_FootStep, function);
    public bool RemoveEventHandler_Command(object? function) => Remove(ref slot_OnAnimEvent_Command, function);
    public bool RemoveEventHandler_CameraShake(object? function) => Remove(ref slot_OnAnimEvent_CameraShake, function);
    public bool RemoveEventHandler_CameraZoom(object? function) => Remove(ref slot_OnAnimEvent_CameraZoom, function);
    public bool RemoveEventHandler_SetLayer(object? function) => Remove(ref slot_OnAnimEvent_SetLayer, function);

    /// <summary>The callback holds its handle: a script may drop that and still wants to be called.</summary>
    static LuaDelegate<T> Add<T>(ref T? listeners, LuaFunctor function, Func<LuaDelegate<T>, T> makeCallback) where T : Delegate
    {
        // The handle has to exist before its callback, which refers to it; csFunc is therefore
        // filled in a second step.
        var listener = new LuaDelegate<T>(function, null);
        listener.csFunc = makeCallback(listener);
        // Listeners are called in the order they were added. Adding one function twice makes two
        // handles and two calls per event, and each handle removes only its own.
        listeners = (T)Delegate.Combine(listeners, listener.csFunc);
        return listener;
    }

    /// <summary>
    /// True means that the handle was of this event's type, not that its callback was still in the
    /// slot.
    /// </summary>
    static bool Remove<T>(ref T? listeners, object? handle) where T : Delegate
    {
        // Null, a plain function or another event's handle ends here and is not disposed. A handle
        // from AddEventHandler_Hit given to RemoveEventHandler_Missile returns false and goes on
        // listening for hits.
        if (handle is not LuaDelegate<T> listener) return false;
        // csFunc is read before the handle is disposed, so the removal does not depend on what
        // Dispose leaves of it.
        listeners = (T?)Delegate.Remove(listeners, listener.csFunc);
        listener.Dispose();
        return true;
    }
}
