/*
 * Lets Lua functions listen to animation events. Each AddEventHandler method wraps the function in
 * a LuaDelegate, appends a callback to the slot of its event and returns the wrapper as the
 * handle. Dispatch then calls the callback through the slot like any other listener. The matching
 * RemoveEventHandler method needs that handle, not the Lua function, to unlink the callback and
 * dispose the wrapper.
 */
using System;
using Morvek.Core;
using NativeLua;

namespace DarAdiva;

// Functions of scripts that listen. Each gets a handle, by which it is taken off again.
partial class AnimEventDispatcher
{
    /// <summary>
    /// The outer lambda runs once, inside Add, and gets the new listener; the inner one is the
    /// callback that goes into the slot. It reads luaFunc anew at each event, so a listener whose
    /// luaFunc is null is passed over.
    /// </summary>
    public object AddEventHandler_ActionBegin(LuaFunctor function) => Add(ref slot_OnAnimEvent_ActionBegin, function, l => () => l.luaFunc?.Invoke());
    public object AddEventHandler_ActionEnd(LuaFunctor function) => Add(ref slot_OnAnimEvent_ActionEnd, function, l => () => l.luaFunc?.Invoke());
    public object AddEventHandler_AnimEnd(LuaFunctor function) => Add(ref slot_OnAnimEvent_AnimEnd, function, l => () => l.luaFunc?.Invoke());
    /// <summary>
    /// The inner lambda must have the parameters of the slot's delegate; here the index of the
    /// event goes on to the script unchanged.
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
    /// True means that the handle was of the right kind for this event, not that it was still in
    /// the slot: after ClearAllSigSlots a handle is still accepted here, and disposed.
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
        // The listener is made without a callback first, because the callback needs the listener
        // to refer to. Adding one function twice makes two listeners, each with its own handle and
        // its own call per event.
        var listener = new LuaDelegate<T>(function, null);
        listener.csFunc = makeCallback(listener);
        // Combine changes no delegate but returns a new one, which is why the slot comes in by
        // ref. On an empty slot the result is the new callback alone.
        listeners = (T)Delegate.Combine(listeners, listener.csFunc);
        return listener;
    }

    static bool Remove<T>(ref T? listeners, object? handle) where T : Delegate
    {
        // Null, a Lua function or a handle made for another event ends here, with the slot
        // untouched and nothing disposed.
        if (handle is not LuaDelegate<T> listener) return false;
        // Takes out this one callback and leaves the others in order. The slot becomes null again
        // when the last one goes, and stays as it is when the callback is not in it.
        listeners = (T?)Delegate.Remove(listeners, listener.csFunc);
        // Disposed only after it is unlinked, so that the slot no longer leads to a listener that
        // has been disposed.
        listener.Dispose();
        return true;
    }
}
