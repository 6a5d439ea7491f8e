/*
 * Registers functions in the main Lua state by which scripts turn tables into message bytes and
 * back through LuaMessage. Initialize must come first: it adds the library and makes a reader and
 * a writer over one buffer. Deserialize and Serialize work on the current reader and writer, which
 * either the client sets or a script picks with its own BeginRead and BeginWrite. SendRawMessage
 * needs no BeginWrite, as it builds a whole frame in the buffer and hands it to Glue.
 */
using System;
using System.IO;
using Morvek.Base;
using NativeLua;
using static NativeLua.LuaDLL;

namespace Network;

/// <summary>
/// The scripts' library for network messages: they describe one by a table ("schema") and read, write and send it without a class. While the client hands
/// out a message, scripts read its body. Main thread.
/// </summary>
public static class LuaNetProto
{
    public const string LIB_NAME = "LuaNetProto";

    /// <summary>
    /// Shared by s_reader and s_writer, so a script can read back what it wrote. SendRawMessage
    /// overwrites it.
    /// </summary>
    static byte[]? s_buffer;
    /// <summary>
    /// The first of each pair belongs to this class, which closes it; the current one may be the
    /// client's and is just let go.
    /// </summary>
    static FastestBinaryReader? s_reader, s_curReader;
    static FastestBinaryWriter? s_writer, s_curWriter;

    static readonly luaL_Reg[] s_library =
    [
        new("Deserialize", static L => Answer(L, static (L, schema) => LuaMessage.Read(L, schema, s_curReader))),
        new("Serialize", static L =>
        {
            lua_pushboolean(L, HasTables(L) && TryWrite(L, s_curWriter));
            return 1;
        }),
        new("Create", static L => Answer(L, LuaMessage.Create)),
        new("BeginRead", static _ => Do(static () => Begin(s_reader))),
        new("EndRead", static _ => Do(EndRead)),
        new("BeginWrite", static _ => Do(static () => Begin(s_writer))),
        new("EndWrite", static _ => Do(EndWrite)),
        new("SendRawMessage", static L =>
        {
            // The number is checked as 64 bits before the cast, which would turn 70000 into 4464.
            // Whether sent or not, Serialize then gives false until a writer is set again.
            bool isSent = HasTables(L) && IsMessage(lua_tointeger64(L, 3)) && SendRawMessage(L, (ushort)lua_tointeger64(L, 3));
            EndWrite();
            lua_pushboolean(L, isSent);
            return 1;
        }),
        new("GetNetProtoVersionCS", static L =>
        {
            lua_pushinteger(L, Glue.MessageFactory.ProtocolVersion);
            return 1;
        }),
    ];

    /// <summary>
    /// Held in a field because native code that keeps a function pointer does not keep its delegate
    /// alive.
    /// </summary>
    static readonly lua_CFunction s_open = static L =>
    {
        luaL_newlib(L, s_library);
        return 1;
    };

    /// <summary>The functions by which the library uses the client. They can be replaced.</summary>
    public static class Glue
    {
        public static class Networker
        {
            public static Func<byte[], int, byte> CheckSum = global::Network.Networker.CheckSum;
            /// <summary>Gets a frame, its length, and whether it is to be masked.</summary>
            public static Func<byte[], int, bool, bool>? SendBytes = static (bytes, length, isMasked) =>
                global::Network.Networker.valid && global::Network.Networker.sharedInstance!.SendBytes(bytes, length, isMasked, 0);
        }

        public static class MessageFactory
        {
            public static int ProtocolVersion;
        }
    }

    public static void Initialize()
    {
        nint L = LuaTasker.GetLuaMainThread();
        if (L == 0)
        {
            ULogFile.Shared.instance.LogError("LuaNetProto.Initialize fail due to the LuaState is NULL.");
            return;
        }
        // Runs s_open, makes the library a global and leaves it on the stack, hence the lua_pop.
        luaL_requiref(L, LIB_NAME, s_open, true);
        lua_pop(L, 1);
        Uninitialize();
        s_buffer = new byte[BaseMessage.BYTE_BUFFER_SIZE];
        (s_reader, s_writer) = (new FastestBinaryReader(s_buffer), new FastestBinaryWriter(s_buffer));
    }

    /// <summary>
    /// The functions stay registered in Lua: from then on Serialize and SendRawMessage give false,
    /// and Deserialize gives tables without plain values, until a reader or writer is set.
    /// </summary>
    public static void Uninitialize()
    {
        s_reader?.Close();
        s_writer?.Close();
        (s_reader, s_writer, s_buffer, s_curReader, s_curWriter) = (null, null, null, null, null);
    }

    /// <summary>Sets the message that scripts read from now on.</summary>
    public static void BeginRead(FastestBinaryReader r) => s_curReader = r;
    public static void EndRead() => s_curReader = null;
    public static void BeginWrite(FastestBinaryWriter w) => s_curWriter = w;
    public static void EndWrite() => s_curWriter = null;

    /// <summary>
    /// Starts at the first byte, while the public BeginRead leaves the client's reader where it
    /// stands. Without Initialize the current reader becomes null.
    /// </summary>
    static void Begin(FastestBinaryReader? reader)
    {
        reader?.BaseStream.Seek(0, SeekOrigin.Begin);
        s_curReader = reader;
    }

    static void Begin(FastestBinaryWriter? writer)
    {
        writer?.Seek(0, SeekOrigin.Begin);
        s_curWriter = writer;
    }

    static int Do(Action action)
    {
        action();
        return 0;
    }

    /// <summary>Calls the function with the schema; without one, the last argument is returned to the script.</summary>
    static int Answer(nint L, Action<nint, int> push)
    {
        // The schema is the last argument, and its index stays valid while values are pushed above
        // it. Lua takes the topmost value as the one result.
        int top = lua_gettop(L);
        if (lua_istable(L, top)) push(L, top);
        else if (top == 0) lua_pushnil(L);
        return 1;
    }

    static bool HasTables(nint L) => lua_istable(L, 1) && lua_istable(L, 2);

    static bool IsMessage(long id)
    {
        if (id is > 0 and <= ushort.MaxValue) return true;
        ULogFile.Shared.instance.LogError("A script sends a message without its number: {0} is none. The server gets nothing.", id);
        return false;
    }

    static bool TryWrite(nint L, FastestBinaryWriter? writer)
    {
        if (writer == null) return false;
        int top = lua_gettop(L);
        try
        {
            LuaMessage.Write(L, 1, 2, writer);
            return true;
        }
        catch (EndOfStreamException failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
        finally
        {
            // A failure in the middle of a table leaves names and values on the stack, which go
            // here.
            lua_settop(L, top);
        }
    }

    static bool SendRawMessage(nint L, ushort id)
    {
        if (s_writer is not { } writer) return false;
        writer.Seek(NetPacker.SendHeadSize, SeekOrigin.Begin);
        if (!TryWrite(L, writer))
        {
            // Wipes the part of the body that was written before the failure.
            s_buffer.AsSpan().Clear();
            return false;
        }
        // Taken before the writer goes back, while it stands at the end of the body. It counts the
        // head too: a body of 10 bytes gives SendHeadSize + 10.
        int length = writer.GetOffset();
        writer.Seek(0, SeekOrigin.Begin);
        writer.Write(length);
        writer.Write(id);
        // Comes last, as the length and the number must already be in the buffer that it gets.
        writer.Write(Glue.Networker.CheckSum(s_buffer!, length));
        return Glue.Networker.SendBytes?.Invoke(s_buffer!, length, true) ?? false;
    }
}
