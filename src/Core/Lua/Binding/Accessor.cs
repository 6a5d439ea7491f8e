/*
 * Connects one member to the Lua stack through delegates that MemberCompiler builds. GetFromObject
 * and SetInObject take the target from stack slot 1 and pass it to Get and Set, which can also be
 * called with a target directly.
 */
using System;
using System.Reflection;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>Reads and writes a field or property for scripts. What it throws is logged, and reads as nil.</summary>
sealed class Accessor(MemberInfo member, Type type, bool canRead, bool canWrite)
{
    /// <summary>
    /// Built at first use and kept; a failed build leaves null, so the next call tries again.
    /// </summary>
    MemberCall? _get, _set;

    internal bool CanRead => canRead;
    internal bool CanWrite => canWrite;

    internal void GetFromObject(nint L)
    {
        LuaTinker.ReadObject(L, 1, out object? target);
        // Equals(null) also catches objects that are there but call themselves null.
        if (target == null || target.Equals(null)) lua_pushnil(L);
        else Get(L, target);
    }

    internal void SetInObject(nint L)
    {
        LuaTinker.ReadObject(L, 1, out object? target);
        if (target != null && !target.Equals(null)) Set(L, target);
    }

    internal void Get(nint L, object? target)
    {
        try
        {
            // Thrown inside the try, so it is reported like a failure of the member itself; a
            // LuaException passes through.
            if (!canRead) throw new MemberAccessException("The member cannot be read.");
            (_get ??= MemberCompiler.Getter(member))(L, target);
        }
        catch (Exception e) when (e is not LuaException)
        {
            Report(L, e);
            lua_pushnil(L);
        }
    }

    internal void Set(nint L, object? target)
    {
        try
        {
            if (!canWrite) throw new MemberAccessException("The member cannot be written.");
            (_set ??= MemberCompiler.Setter(member, type))(L, target);
        }
        catch (Exception e) when (e is not LuaException)
        {
            Report(L, e);
        }
    }

    void Report(nint L, Exception e) => LuaErrors.Report($"{LuaDiagnostics.Place(L)}{member.DeclaringType}.{member.Name}: {e}");
}
