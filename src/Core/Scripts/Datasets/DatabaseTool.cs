using System;
using System.Reflection;
using static NativeLua.LuaDLL;
using NativeTable = NativeLua.LuaTinker.Table;

namespace NativeLua;

/// <summary>
/// What the script module DatabaseTool does with tables: it prints them, walks them, and writes and reads them as text. Without the module these
/// functions do nothing and give nothing.
/// </summary>
sealed class DatabaseTool(LuaDatabase database) : IDisposable
{
    LuaFunctor? _printDataset, _walkDatasetDefault, _walkDataset, _serializeTable, _serializeTableToPythonDict, _deserializeTable,
        _setNumberSerializedFormat;

    /// <summary>Calls the visitor in upvalue 1 with what it wants to have.</summary>
    static readonly lua_CFunction s_visit = static L =>
    {
        bool isDone = false;
        if (LuaTinker.lua_toobject(L, lua_upvalueindex(1)) is Delegate visitor && visitor.Method.GetParameters() is [var key, var value])
        {
            isDone = visitor.DynamicInvoke(Read(L, key.ParameterType, 1), Read(L, value.ParameterType, 2)) is true;
        }
        lua_pushboolean(L, isDone);
        return 1;
    };

    nint L => database.L;

    public void PrintDataset(NativeTable table) =>
        Tool(ref _printDataset, "void DatabaseTool.PrintDataset( NativeLua.LuaTinker+Table, string )").Invoke(table);

    /// <summary>In the order in which Lua holds the fields. True: a visitor has ended the walk.</summary>
    public bool WalkDataset_Default(NativeTable table, NativeTable visitor) =>
        table != NativeTable.Empty
        && Tool(ref _walkDatasetDefault, "bool DatabaseTool.WalkDataset_Default( NativeLua.LuaTinker+Table, NativeLua.LuaTinker+Table )")
            .RInvoke<bool, NativeTable, NativeTable>(table, visitor);

    /// <summary>In the order of the keys. True: a visitor has ended the walk.</summary>
    public bool WalkDataset(NativeTable table, NativeTable visitor) => Walker.RInvoke<bool, NativeTable, NativeTable>(table, visitor);

    LuaFunctor Walker =>
        Tool(ref _walkDataset, "bool DatabaseTool.WalkDataset( NativeLua.LuaTinker+Table, NativeLua.LuaTinker+Table )");

    /// <summary>"" for a table that has no text form, which is reported.</summary>
    public string SerializeTable(NativeTable table, bool skipnewlines = false, bool campact = false) =>
        Tool(ref _serializeTable, """
            string DatabaseTool.SerializeTable(
                NativeLua.LuaTinker+Table table,
                bool skipnewlines,
                bool campact )
            """).RInvoke<string, NativeTable, bool, bool>(table, skipnewlines, campact) ?? "";

    /// <inheritdoc cref="SerializeTable"/>
    public string SerializeTableToPythonDict(NativeTable table, bool skipnewlines = false, bool campact = false) =>
        Tool(ref _serializeTableToPythonDict, """
            string DatabaseTool.SerializeTableToPythonDict(
                NativeLua.LuaTinker+Table table,
                bool skipnewlines,
                bool campact )
            """).RInvoke<string, NativeTable, bool, bool>(table, skipnewlines, campact) ?? "";

    /// <summary>The table that <see cref="SerializeTable"/> wrote; null for other text, which is reported.</summary>
    public LuaTable? DeserializeTable(string? text) =>
        string.IsNullOrEmpty(text) ? null
        : Tool(ref _deserializeTable, "NativeLua.LuaTable DatabaseTool.DeserializeTable( string table )").RInvoke<LuaTable, string>(text);

    /// <summary>How numbers with a fraction are written, like "%.3f". By default they are exact.</summary>
    public void SetNumberSerializedFormat(string? format)
    {
        if (format == null) return;
        Tool(ref _setNumberSerializedFormat, "void DatabaseTool.SetNumberSerializedFormat( string format )").Invoke(format);
    }

    // Walks with managed visitors. There is one for whole numbers as keys, for other numbers, for texts, and for keys that no other takes. It gets
    // the key and its value; one that returns true ends the walk.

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
            lua_pushcclosure(L, s_visit, 1);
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

    /// <summary>Looks for the function again while the module is not loaded.</summary>
    LuaFunctor Tool(ref LuaFunctor? function, string signature)
    {
        if (function) return function!;
        function?.Dispose();
        return function = new LuaFunctor(L, signature, false, null, null);
    }

    public void Dispose()
    {
        foreach (LuaFunctor? function in new[]
        {
            _printDataset, _walkDatasetDefault, _walkDataset, _serializeTable, _serializeTableToPythonDict, _deserializeTable,
            _setNumberSerializedFormat,
        })
        {
            function?.Dispose();
        }
    }
}
