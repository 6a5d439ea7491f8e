using System;
using System.Runtime.CompilerServices;

namespace NativeLua;

/// <summary>
/// Keeps objects alive for Lua, by numbers that fit a pointer. A number is never used again, so one that a script kept too long,
/// or made up, finds nothing. Main thread only.
/// </summary>
static class HostHandles
{
    struct Slot
    {
        public object? Target, Owner;
        public int Generation, NextFree;
    }

    static Slot[] s_slots = new Slot[256];
    static int s_used = 1, s_firstFree;

    internal static nint Add(object target, object? owner = null)
    {
        int index = s_firstFree;
        if (index != 0) s_firstFree = s_slots[index].NextFree;
        else if ((index = s_used++) == s_slots.Length) Array.Resize(ref s_slots, index * 2);
        ref Slot slot = ref s_slots[index];
        (slot.Target, slot.Owner) = (target, owner);
        return (nint)((long)++slot.Generation << 32 | (uint)index);
    }

    /// <summary>The object, if it was added for that owner.</summary>
    internal static object? Find(nint handle, object? owner = null)
    {
        uint index = (uint)handle;
        Slot[] slots = s_slots;
        return index < (uint)slots.Length && slots[index].Generation == (int)(handle >> 32) && slots[index].Owner == owner
            ? slots[index].Target
            : null;
    }

    /// <summary>The object, if it was added for any owner.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static object? FindOwned(nint handle, out object? owner)
    {
        uint index = (uint)handle;
        Slot[] slots = s_slots;
        owner = index < (uint)slots.Length && slots[index].Generation == (int)(handle >> 32) ? slots[index].Owner : null;
        return owner != null ? slots[index].Target : null;
    }

    internal static bool Remove(nint handle, object? owner = null)
    {
        if (Find(handle, owner) == null) return false;
        int index = (int)(uint)handle;
        ref Slot slot = ref s_slots[index];
        (slot.Target, slot.Owner, slot.NextFree) = (null, null, s_firstFree);
        s_firstFree = index;
        return true;
    }

    /// <summary>Lets go of everything that was added for the owner.</summary>
    internal static void RemoveAll(object owner)
    {
        for (int i = 1; i < s_used; i++)
        {
            if (s_slots[i].Owner == owner) Remove((nint)((long)s_slots[i].Generation << 32 | (uint)i), owner);
        }
    }
}
