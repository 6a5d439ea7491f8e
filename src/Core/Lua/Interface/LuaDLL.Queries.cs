/*
 * Reads single fields of a Lua table through native query functions, all of which work on a record
 * in the caller's memory. LuaDatabase_Query_Ctor ties the record to a state and a stack index,
 * Validate tells whether a table is there, the readers follow, and Dispose ends the use. Each
 * reader passes its own slot and export name to a helper for its result type, which pins the key
 * and makes the call. Results come back as the library gives them, with no status check.
 */
using System;
using System.Runtime.CompilerServices;

namespace NativeLua;

// Readers of one table's fields, by keys in UTF-8. They share a record of 32 bytes, which the library fills.
unsafe partial class LuaDLL
{
    static nint s_queryCtor, s_queryDispose, s_queryValidate, s_statreport, s_statfree;
    /// <summary>
    /// Each reader has its own slot, paired with one export name. The helpers take both as
    /// arguments, so a slot and a name that do not belong together would still compile.
    /// </summary>
    static nint s_qRawGetInt, s_qGetInt, s_qRawGetFloat, s_qGetFloat, s_qRawGetNumber, s_qGetNumber, s_qRawGetBoolean,
        s_qGetBoolean, s_qRawGetField, s_qGetField, s_qRawGetStringPtr, s_qGetStringPtr;

    /// <summary>
    /// The record is passed as a bare address and nothing here pins it. Its memory must therefore
    /// hold the whole record and stay in place from this call until Dispose; a local on the stack
    /// does so, a field of a heap object only while it is pinned.
    /// </summary>
    public static void LuaDatabase_Query_Ctor(void* record, nint L, int tableIndex) =>
        ((delegate* unmanaged<void*, nint, int, void>)Entry(ref s_queryCtor, "LuaDatabase_Query_Ctor"))(record, L, tableIndex);

    /// <summary>
    /// Takes the same address that the constructor call was given, after the last read through it.
    /// </summary>
    public static void LuaDatabase_Query_Dispose(void* record) =>
        ((delegate* unmanaged<void*, void>)Entry(ref s_queryDispose, "LuaDatabase_Query_Dispose"))(record);

    /// <summary>Whether there is a table; the record then tells its place on the stack.</summary>
    public static bool LuaDatabase_Query_Validate(void* record) =>
        ((delegate* unmanaged<void*, int>)Entry(ref s_queryValidate, "LuaDatabase_Query_Validate"))(record) != 0;

    public static int LuaDatabase_Query_RawGetInt(void* record, ReadOnlySpan<byte> key) =>
        ReadInt(ref s_qRawGetInt, "LuaDatabase_Query_RawGetInt", record, key);

    public static int LuaDatabase_Query_GetInt(void* record, ReadOnlySpan<byte> key) =>
        ReadInt(ref s_qGetInt, "LuaDatabase_Query_GetInt", record, key);

    public static float LuaDatabase_Query_RawGetFloat(void* record, ReadOnlySpan<byte> key) =>
        ReadFloat(ref s_qRawGetFloat, "LuaDatabase_Query_RawGetFloat", record, key);

    public static float LuaDatabase_Query_GetFloat(void* record, ReadOnlySpan<byte> key) =>
        ReadFloat(ref s_qGetFloat, "LuaDatabase_Query_GetFloat", record, key);

    public static double LuaDatabase_Query_RawGetNumber(void* record, ReadOnlySpan<byte> key) =>
        ReadDouble(ref s_qRawGetNumber, "LuaDatabase_Query_RawGetNumber", record, key);

    public static double LuaDatabase_Query_GetNumber(void* record, ReadOnlySpan<byte> key) =>
        ReadDouble(ref s_qGetNumber, "LuaDatabase_Query_GetNumber", record, key);

    /// <summary>
    /// The native function answers with an int, so this shares ReadInt, and any value but 0 counts
    /// as true.
    /// </summary>
    public static bool LuaDatabase_Query_RawGetBoolean(void* record, ReadOnlySpan<byte> key) =>
        ReadInt(ref s_qRawGetBoolean, "LuaDatabase_Query_RawGetBoolean", record, key) != 0;

    public static bool LuaDatabase_Query_GetBoolean(void* record, ReadOnlySpan<byte> key) =>
        ReadInt(ref s_qGetBoolean, "LuaDatabase_Query_GetBoolean", record, key) != 0;

    // One for each type: a call of native code from a generic method takes a quarter longer.
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static int ReadInt(ref nint slot, string name, void* record, ReadOnlySpan<byte> key)
    {
        // The key goes over as address and length, so it needs no closing zero. An empty key pins
        // to a null pointer with length 0. The pin lasts only for the call.
        fixed (byte* bytes = key) return ((delegate* unmanaged<void*, byte*, int, int>)Entry(ref slot, name))(record, bytes, key.Length);
    }

    /// <summary>
    /// Differs from ReadInt only in the return type of the function pointer. That type must match
    /// the native one exactly, since floating-point and integer results come back in different
    /// registers.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static float ReadFloat(ref nint slot, string name, void* record, ReadOnlySpan<byte> key)
    {
        fixed (byte* bytes = key) return ((delegate* unmanaged<void*, byte*, int, float>)Entry(ref slot, name))(record, bytes, key.Length);
    }

    /// <summary>
    /// A double needs its own signature too: reading it through the float one would misread the
    /// result, not convert it.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    static double ReadDouble(ref nint slot, string name, void* record, ReadOnlySpan<byte> key)
    {
        fixed (byte* bytes = key) return ((delegate* unmanaged<void*, byte*, int, double>)Entry(ref slot, name))(record, bytes, key.Length);
    }

    /// <summary>
    /// Hands out a bare address with its length and makes no managed string, so the caller decides
    /// whether to decode or copy the bytes.
    /// </summary>
    public static nint LuaDatabase_Query_RawGetStringPtr(void* record, ReadOnlySpan<byte> key, out int len) =>
        ReadText(ref s_qRawGetStringPtr, "LuaDatabase_Query_RawGetStringPtr", record, key, out len);

    public static nint LuaDatabase_Query_GetStringPtr(void* record, ReadOnlySpan<byte> key, out int len) =>
        ReadText(ref s_qGetStringPtr, "LuaDatabase_Query_GetStringPtr", record, key, out len);

    /// <summary>
    /// The length comes back through a pointer, beside the returned address. Callers should take
    /// the text's extent from len and not look for a closing zero.
    /// </summary>
    static nint ReadText(ref nint slot, string name, void* record, ReadOnlySpan<byte> key, out int len)
    {
        // A local on the stack has a fixed address that can be passed directly; the out parameter
        // would have to be pinned first.
        int length;
        fixed (byte* bytes = key)
        {
            // The pointer for the resulting length comes before the key's length, so the two
            // lengths must not be swapped when this signature is edited.
            nint text = ((delegate* unmanaged<void*, byte*, int*, int, nint>)Entry(ref slot, name))(record, bytes, &length, key.Length);
            len = length;
            return text;
        }
    }

    /// <summary>
    /// Returns nothing to managed code, unlike the typed readers: the native function's result type
    /// is void.
    /// </summary>
    public static void LuaDatabase_Query_RawGetField(void* record, ReadOnlySpan<byte> key) =>
        Push(ref s_qRawGetField, "LuaDatabase_Query_RawGetField", record, key);

    public static void LuaDatabase_Query_GetField(void* record, ReadOnlySpan<byte> key) =>
        Push(ref s_qGetField, "LuaDatabase_Query_GetField", record, key);

    /// <summary>
    /// Shared by the two field readers, with the same pinning and the same key rules as the typed
    /// helpers.
    /// </summary>
    static void Push(ref nint slot, string name, void* record, ReadOnlySpan<byte> key)
    {
        fixed (byte* bytes = key) ((delegate* unmanaged<void*, byte*, int, void>)Entry(ref slot, name))(record, bytes, key.Length);
    }

    /// <summary>Zero-terminated text, to be given back with <see cref="lua_statfree"/>.</summary>
    public static nint lua_statreport(nint L, int index) =>
        ((delegate* unmanaged<nint, int, nint>)Entry(ref s_statreport, "lua_statreport"))(L, index);

    /// <summary>
    /// Takes the address that lua_statreport returned. Read or copy the text first, and give each
    /// report back once.
    /// </summary>
    public static void lua_statfree(nint report) =>
        ((delegate* unmanaged<nint, void>)Entry(ref s_statfree, "lua_statfree"))(report);
}
