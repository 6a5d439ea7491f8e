using NativeTable = NativeLua.LuaTinker.Table;

namespace NativeLua;

// What the script module DatabaseTool does with tables. Without it these do nothing and give nothing.
partial class LuaDatabase
{
    LuaFunctor? __PrintDataset, __WalkDataset_Default, __WalkDataset, __SerializeTable, __SerializeTableToPythonDict, __DeserializeTable,
        __SetNumberSerializedFormat;

    public void PrintDataset(NativeTable table) =>
        Tool(ref __PrintDataset, "void DatabaseTool.PrintDataset( NativeLua.LuaTinker+Table, string )").Invoke(table);

    /// <summary>In the order in which Lua holds the fields. True: a visitor has ended the walk.</summary>
    public bool WalkDataset_Default(NativeTable table, NativeTable visitor) =>
        table != NativeTable.Empty
        && Tool(ref __WalkDataset_Default, "bool DatabaseTool.WalkDataset_Default( NativeLua.LuaTinker+Table, NativeLua.LuaTinker+Table )")
            .RInvoke<bool, NativeTable, NativeTable>(table, visitor);

    /// <summary>In the order of the keys. True: a visitor has ended the walk.</summary>
    public bool WalkDataset(NativeTable table, NativeTable visitor) => Walker.RInvoke<bool, NativeTable, NativeTable>(table, visitor);

    LuaFunctor Walker =>
        Tool(ref __WalkDataset, "bool DatabaseTool.WalkDataset( NativeLua.LuaTinker+Table, NativeLua.LuaTinker+Table )");

    /// <summary>"" for a table that has no text form, which is reported.</summary>
    public string SerializeTable(NativeTable table, bool skipnewlines = false, bool campact = false) =>
        Tool(ref __SerializeTable, """
            string DatabaseTool.SerializeTable(
                NativeLua.LuaTinker+Table table,
                bool skipnewlines,
                bool campact )
            """).RInvoke<string, NativeTable, bool, bool>(table, skipnewlines, campact) ?? "";

    /// <inheritdoc cref="SerializeTable"/>
    public string SerializeTableToPythonDict(NativeTable table, bool skipnewlines = false, bool campact = false) =>
        Tool(ref __SerializeTableToPythonDict, """
            string DatabaseTool.SerializeTableToPythonDict(
                NativeLua.LuaTinker+Table table,
                bool skipnewlines,
                bool campact )
            """).RInvoke<string, NativeTable, bool, bool>(table, skipnewlines, campact) ?? "";

    /// <summary>The table that <see cref="SerializeTable"/> wrote; null for other text, which is reported.</summary>
    public LuaTable? DeserializeTable(string? text) =>
        string.IsNullOrEmpty(text) ? null
        : Tool(ref __DeserializeTable, "NativeLua.LuaTable DatabaseTool.DeserializeTable( string table )").RInvoke<LuaTable, string>(text);

    /// <summary>How numbers with a fraction are written, like "%.3f". By default they are exact.</summary>
    public void SetNumberSerializedFormat(string? format)
    {
        if (format == null) return;
        Tool(ref __SetNumberSerializedFormat, "void DatabaseTool.SetNumberSerializedFormat( string format )").Invoke(format);
    }

    /// <summary>Looks for the function again while the module is not loaded.</summary>
    LuaFunctor Tool(ref LuaFunctor? function, string signature)
    {
        if (function) return function!;
        function?.Dispose();
        return function = new LuaFunctor(L, signature, false, null, null);
    }

    void DisposeTool()
    {
        foreach (LuaFunctor? function in new[]
        {
            __PrintDataset, __WalkDataset_Default, __WalkDataset, __SerializeTable, __SerializeTableToPythonDict, __DeserializeTable,
            __SetNumberSerializedFormat,
        })
        {
            function?.Dispose();
        }
    }
}
