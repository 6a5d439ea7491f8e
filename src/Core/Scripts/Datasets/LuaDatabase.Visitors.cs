using System;
using System.Reflection;
using static NativeLua.LuaDLL;
using NativeTable = NativeLua.LuaTinker.Table;

namespace NativeLua;

// Visitors get a key and its value: whole numbers, other numbers, texts, and what no other visitor takes. One that gives true ends the walk.
partial class LuaDatabase
{
    /// <summary>Calls the visitor in upvalue 1 with what it wants to have.</summary>
    static readonly lua_CFunction _DoVisit = static L =>
    {
        bool isDone = false;
        if (LuaTinker.lua_toobject(L, lua_upvalueindex(1)) is Delegate visitor && visitor.Method.GetParameters() is [var key, var value])
        {
            isDone = visitor.DynamicInvoke(Read(L, key.ParameterType, 1), Read(L, value.ParameterType, 2)) is true;
        }
        lua_pushboolean(L, isDone);
        return 1;
    };

    static object? Read(nint L, Type type, int index) =>
        type == typeof(object) ? LuaTinker.ReadObjectAsLuaType(L, index) : LuaTinker.ReadObjectAsType(L, type, index);

    /// <summary>Leaves out functions that hold an object: Lua would keep them for good.</summary>
    public bool WalkDataset(NativeTable table, lua_CFunction? iVisit, lua_CFunction? nVisit, lua_CFunction? sVisit, lua_CFunction? xVisit, bool recursive) =>
        Walk(table, [iVisit, nVisit, sVisit, xVisit], recursive, static (L, visitor) =>
        {
            if (visitor is lua_CFunction function && HoldsNothing(function)) lua_pushcfunction(L, function);
            else lua_pushnil(L);
        });

    /// <summary>The visitors have two parameters, of the types that they want to have.</summary>
    public bool VisitDataset(NativeTable table, Delegate? iVisit, Delegate? nVisit, Delegate? sVisit, Delegate? xVisit, bool recursive) =>
        Walk(table, [iVisit, nVisit, sVisit, xVisit], recursive, static (L, visitor) =>
        {
            LuaTinker.lua_pushobject(L, visitor);
            lua_pushcclosure(L, _DoVisit, 1);
        });

    bool Walk(NativeTable table, Delegate?[] visitors, bool recursive, Action<nint, Delegate> push)
    {
        if (!Walker) return false;
        using var visitor = new NativeTable(L);
        visitor.Set("recursive", recursive);
        ReadOnlySpan<string> names = ["iVisit", "nVisit", "sVisit", "xVisit"];
        for (int i = 0; i < names.Length; i++)
        {
            if (visitors[i] is not { } visit) continue;
            push(L, visit);
            lua_setfield(L, -2, names[i]);
        }
        return WalkDataset(table, visitor);
    }

    /// <summary>A lambda that captures nothing has a target too, one without fields.</summary>
    static bool HoldsNothing(lua_CFunction function) =>
        function.Target?.GetType().GetFields(BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic).Length is null or 0;
}
