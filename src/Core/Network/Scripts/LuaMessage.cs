/*
 * Turns Lua tables into the bytes of a message and back. The bytes hold no names or types: values
 * follow each other in the order of the schema's fields, so both sides need the same schema. Read,
 * Write and Create check the depth, get the fields from FieldsOf and go through them, and a nested
 * schema leads back into the same method. Parsed schemas are shared in a dictionary without a
 * lock, so calls must come from one thread at a time. Indices of schemas and data must be
 * absolute, since the stack grows meanwhile.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Runtime.CompilerServices;
using System.Text;
using Morvek.Base;
using static NativeLua.LuaDLL;

namespace Network;

/// <summary>
/// Bodies of messages as tables, by a schema: its "fields" are the names of the fields, those of lists with "$" before them, then a letter or digit for the
/// type of each. Digits and the letters a to m stand for schemas that lie under these numbers in the schema itself.
/// </summary>
static unsafe class LuaMessage
{
    /// <summary>
    /// The letters go on where the digits stop: 'a' is 10, 'c' is 10 + 2 = 12 and 'm' is 22. From
    /// 'n' on a letter is no longer the number of a schema.
    /// </summary>
    const char List = '$', FirstNestedLetter = 'a', FirstPlainLetter = 'n';

    /// <summary>Parsed schemas by their texts.</summary>
    static readonly Dictionary<string, Field[]> s_schemas = [];
    static readonly Dictionary<string, Field[]>.AlternateLookup<ReadOnlySpan<char>> s_byText = s_schemas.GetAlternateLookup<ReadOnlySpan<char>>();
    static readonly byte[] s_fieldsKey = "fields"u8.ToArray();

    /// <param name="name">The name without the "$" of lists.</param>
    readonly record struct Field(byte[] name, bool isList, char code)
    {
        /// <summary>The number of the nested schema; 0 for plain values.</summary>
        internal int nested => code is >= '1' and <= '9' ? code - '0' : code is >= FirstNestedLetter and < FirstPlainLetter ? 10 + code - FirstNestedLetter : 0;
    }

    /// <summary>Pushes the table that the reader holds. What cannot be read stays nil.</summary>
    internal static void Read(nint L, int schema, FastestBinaryReader? reader)
    {
        GoDeeper(L);
        // A script may give a schema text that ends with a comma: reading knows no such schema.
        Field[] fields = FieldsOf(L, schema, out bool endsWithComma);
        if (endsWithComma) fields = [];
        lua_createtable(L, 0, fields.Length);
        int table = lua_gettop(L);
        // Each round pushes a name and one value, and lua_rawset takes both off. A nil value
        // leaves the field out of the table.
        foreach (Field field in fields)
        {
            lua_pushstring(L, field.name);
            if (field.isList) ReadList(L, schema, field, reader);
            else ReadValue(L, schema, field, reader);
            lua_rawset(L, table);
        }
    }

    /// <summary>Writes a table. Missing fields are written with their default values, so that the reader stays in step.</summary>
    internal static void Write(nint L, int schema, int data, FastestBinaryWriter writer)
    {
        GoDeeper(L);
        foreach (Field field in FieldsOf(L, schema, out _))
        {
            // Data that is no table still goes through its fields, with nil for each: a missing
            // nested table with one 't' becomes four zero bytes.
            if (lua_istable(L, data))
            {
                lua_pushstring(L, field.name);
                lua_gettable(L, data);
            }
            else lua_pushnil(L);
            int value = lua_gettop(L);
            if (field.isList) WriteList(L, schema, field, value, writer);
            else WriteValue(L, schema, field, value, writer);
            // Also takes off the nested schema that WriteValue leaves above the value.
            lua_settop(L, value - 1);
        }
    }

    /// <summary>Pushes a table with the default value of every field.</summary>
    internal static void Create(nint L, int schema)
    {
        GoDeeper(L);
        Field[] fields = FieldsOf(L, schema, out _);
        lua_createtable(L, 0, fields.Length);
        int table = lua_gettop(L);
        foreach (Field field in fields)
        {
            lua_pushstring(L, field.name);
            if (field.isList) lua_newtable(L);
            else if (field.nested == 0) PushDefault(L, field.code);
            else
            {
                int nested = PushNested(L, schema, field);
                if (lua_istable(L, nested)) Create(L, nested);
                else lua_pushnil(L);
                lua_remove(L, nested);
            }
            lua_rawset(L, table);
        }
    }

    /// <summary>Limits the nesting: a schema can contain itself, and a message must not overflow the stack.</summary>
    static void GoDeeper(nint L)
    {
        // Eight slots cover one level: a list of tables, when read, keeps the table, the name, the
        // list and the nested schema below the next level. A schema that holds itself as a single
        // field goes down without end even when data is missing, and is stopped here. As a list it
        // can end with the data, and in Create it ends at once, since lists stay empty there.
        if (!RuntimeHelpers.TryEnsureSufficientExecutionStack() || !lua_checkstack(L, 8))
            throw new InvalidDataException("A message has too many levels. Does its schema contain itself?");
    }

    /// <summary>
    /// A nil ends the list before its count is reached: when the bytes of 3 numbers run out after
    /// 2, the script gets a list of those 2.
    /// </summary>
    static void ReadList(nint L, int schema, Field field, FastestBinaryReader? reader)
    {
        lua_newtable(L);
        int list = lua_gettop(L), count = ReadCount(reader);
        for (int i = 1; i <= count; i++)
        {
            ReadValue(L, schema, field, reader);
            bool isEnd = lua_isnil(L, -1);
            lua_rawseti(L, list, i);
            if (isEnd) return;
        }
    }

    /// <summary>
    /// Leaves one value on the stack in every case, as the callers store it. Plain values are
    /// pushed after their bytes were read, so when these run out nothing lies there yet and nil
    /// takes the place. A missing nested schema gives nil and takes no bytes, just as WriteValue
    /// writes none for it.
    /// </summary>
    static void ReadValue(nint L, int schema, Field field, FastestBinaryReader? reader)
    {
        if (field.nested > 0)
        {
            int nested = PushNested(L, schema, field);
            if (lua_istable(L, nested)) Read(L, nested, reader);
            else lua_pushnil(L);
            lua_remove(L, nested);
            return;
        }
        try
        {
            if (reader != null) PushValue(L, field.code, reader);
            else lua_pushnil(L);
        }
        catch (EndOfStreamException)
        {
            lua_pushnil(L);
        }
    }

    /// <summary>
    /// The count is signed: 40000 from WriteList comes back as 40000 - 65536 = -25536, and the loop
    /// in ReadList then ends at once.
    /// </summary>
    static int ReadCount(FastestBinaryReader? reader)
    {
        try
        {
            return reader?.ReadInt16() ?? 0;
        }
        catch (EndOfStreamException)
        {
            return 0;
        }
    }

    static int PushNested(nint L, int schema, Field field)
    {
        lua_rawgeti(L, schema, field.nested);
        return lua_gettop(L);
    }

    /// <summary>
    /// The value must be the top of the stack, because each element is pushed to value + 1 and
    /// cleared off again by lua_settop.
    /// </summary>
    static void WriteList(nint L, int schema, Field field, int value, FastestBinaryWriter writer)
    {
        if (!lua_istable(L, value)) TellWrong(L, field, value);
        nuint length = lua_istable(L, value) ? lua_rawlen(L, value) : 0;
        if (length > (nuint)short.MaxValue)
            ULogFile.Shared.instance.LogError("A list of {0} elements was written into a message: whoever reads it finds it empty.", length);
        ushort count = (ushort)length;
        writer.Write(count);
        for (int i = 1; i <= count; i++)
        {
            lua_rawgeti(L, value, i);
            WriteValue(L, schema, field, value + 1, writer);
            lua_settop(L, value);
        }
    }

    /// <summary>
    /// A wrong value is reported but still written, so that the fields after it keep their places.
    /// The nested schema stays on the stack for the caller to clear.
    /// </summary>
    static void WriteValue(nint L, int schema, Field field, int value, FastestBinaryWriter writer)
    {
        if (!CanSend(L, field, value)) TellWrong(L, field, value);
        if (field.nested == 0)
        {
            WritePlain(L, field.code, value, writer);
            return;
        }
        int nested = PushNested(L, schema, field);
        if (lua_istable(L, nested)) Write(L, nested, value, writer);
    }

    /// <summary>Whether one value of a field stays what it is. Scripts may give texts of digits for numbers, and anything for yes and no.</summary>
    static bool CanSend(nint L, Field field, int value)
    {
        if (field.nested > 0) return lua_istable(L, value);
        if (field.code == 'n') return lua_isstring(L, value);
        return field.code switch
        {
            'o' or 'p' => lua_isnumber(L, value),
            'q' or 'r' => IsWhole(long.MinValue, long.MaxValue),
            's' => IsWhole(uint.MinValue, uint.MaxValue),
            't' => IsWhole(int.MinValue, int.MaxValue),
            'u' => IsWhole(ushort.MinValue, ushort.MaxValue),
            'v' => IsWhole(short.MinValue, short.MaxValue),
            'w' => IsWhole(byte.MinValue, byte.MaxValue),
            'x' => IsWhole(sbyte.MinValue, sbyte.MaxValue),
            _ => true,
        };

        // The text "12" passes, as Lua converts it. 2.5 fails, as 2.5 % 1 is 0.5, and so does 300
        // for 'w', which ends at 255.
        bool IsWhole(double least, double most) =>
            lua_isnumber(L, value) && lua_tonumber(L, value) is var number && number >= least && number <= most && number % 1 == 0;
    }

    /// <summary>A missing value is none: it has a default. Only numbers are shown, as texts may be secrets.</summary>
    static void TellWrong(nint L, Field field, int value)
    {
        if (lua_isnil(L, value)) return;
        string given = lua_type(L, value) == LUA_TNUMBER ? FormattableString.Invariant($"the number {lua_tonumber(L, value)}") : $"a {luaL_typename(L, value)}";
        ULogFile.Shared.instance.LogError(
            "A script sends {0} in the field '{1}' of a message, which has the type '{2}': it arrives as something else.",
            given, Encoding.Latin1.GetString(field.name), field.code);
    }

    /// <summary>
    /// The counterpart of WritePlain: for each letter both must use the same number of bytes. An
    /// unknown letter gives nil and takes none, as WritePlain writes none. A new letter also needs
    /// its place in CanSend and PushDefault.
    /// </summary>
    static void PushValue(nint L, char code, FastestBinaryReader reader)
    {
        switch (code)
        {
            case 'n':
                int length = reader.ReadUInt16();
                byte* text = reader.Forward(length);
                // The text ends at its first zero byte, though its whole length is taken from the
                // reader: the bytes a, b, 0, c, d arrive as "ab".
                int end = new ReadOnlySpan<byte>(text, length).IndexOf((byte)0);
                lua_pushlstring(L, text, (nuint)(end < 0 ? length : end));
                break;
            case 'o': lua_pushnumber(L, reader.ReadDouble()); break;
            case 'p': lua_pushnumber(L, reader.ReadSingle()); break;
            case 'q' or 'r': lua_pushinteger64(L, reader.ReadInt64()); break;
            case 's': lua_pushnumber(L, reader.ReadUInt32()); break;
            case 't': lua_pushinteger(L, reader.ReadInt32()); break;
            case 'u': lua_pushinteger(L, reader.ReadUInt16()); break;
            case 'v': lua_pushinteger(L, reader.ReadInt16()); break;
            case 'w': lua_pushinteger(L, reader.ReadByte()); break;
            case 'x': lua_pushinteger(L, reader.ReadSByte()); break;
            case 'y': lua_pushboolean(L, reader.ReadBoolean()); break;
            default: lua_pushnil(L); break;
        }
    }

    static void WritePlain(nint L, char code, int value, FastestBinaryWriter writer)
    {
        switch (code)
        {
            case 'n':
                // Lua turns a number into text in its stack slot, which is a copy, so the script's
                // table keeps the number. Nil has the length 0 and is written as an empty text.
                nint text = lua_tolstring(L, value, out uint length);
                if (length > ushort.MaxValue) throw new EndOfStreamException($"A text of {length} bytes is too long for a message");
                writer.Write((ushort)length);
                writer.Write((byte*)text, (int)length);
                break;
            case 'o': writer.Write(lua_tonumber(L, value)); break;
            case 'p': writer.Write((float)lua_tonumber(L, value)); break;
            case 'q' or 'r': writer.Write(lua_tointeger64(L, value)); break;
            // Signed and unsigned share their bytes: 4294967295 is written as the int -1, and
            // ReadUInt32 gives 4294967295 again. Values out of range lose their upper bits, here
            // and below: 70000 in a 'u' arrives as 70000 - 65536 = 4464.
            case 's' or 't': writer.Write((int)lua_tointeger64(L, value)); break;
            case 'u' or 'v': writer.Write((short)lua_tointeger64(L, value)); break;
            case 'w' or 'x': writer.Write((byte)lua_tointeger64(L, value)); break;
            case 'y': writer.Write(lua_toboolean(L, value)); break;
        }
    }

    static void PushDefault(nint L, char code)
    {
        switch (code)
        {
            case 'n': lua_pushstring(L, ""u8); break;
            // A text of digits passes CanSend, so a table from Create can be written without a
            // complaint.
            case 'q' or 'r': lua_pushstring(L, "0"u8); break;
            case 'y': lua_pushboolean(L, false); break;
            case >= 'o' and <= 'x': lua_pushinteger(L, 0); break;
            default: lua_pushnil(L); break;
        }
    }

    /// <summary>
    /// The schema must be a table, as lua_rawget needs one. Without "fields" the text is empty, and
    /// so is the result.
    /// </summary>
    static Field[] FieldsOf(nint L, int schema, out bool endsWithComma)
    {
        const int Short = 512;
        lua_pushstring(L, s_fieldsKey);
        lua_rawget(L, schema);
        ReadOnlySpan<byte> text = new((void*)lua_tolstring(L, -1, out uint length), (int)length);
        Span<char> characters = length <= Short ? stackalloc char[Short] : new char[length];
        // Latin1 makes one character of each byte, so Parse can restore the exact bytes of a name.
        // The copy comes before lua_pop, after which Lua may free the text.
        characters = characters[..Encoding.Latin1.GetChars(text, characters)];
        lua_pop(L, 1);
        // The comma is cut off before the lookup, so both spellings share one entry. Read acts on
        // the flag, while Write and Create use the fields as usual.
        endsWithComma = characters is [.., ','];
        if (endsWithComma) characters = characters[..^1];
        if (s_byText.TryGetValue(characters, out Field[]? fields)) return fields;
        return s_schemas[characters.ToString()] = Parse(characters.ToString());
    }

    /// <summary>Empty when there are not as many types as names.</summary>
    static Field[] Parse(string text)
    {
        // In "id,$items,t1" the last part holds the types: id is a 't', and items is a list of the
        // schema under number 1.
        string[] parts = text.Split(',');
        string codes = parts[^1];
        if (parts.Length < 2 || codes.Length != parts.Length - 1) return [];
        var fields = new Field[codes.Length];
        for (int i = 0; i < fields.Length; i++)
        {
            bool isList = parts[i].StartsWith(List);
            fields[i] = new Field(Encoding.Latin1.GetBytes(isList ? parts[i][1..] : parts[i]), isList, codes[i]);
        }
        return fields;
    }
}
