using System;
using System.IO;
using static NativeLua.LuaDLL;

namespace Publisher;

static class ScriptCompiler
{
    /// <summary>The compiled form, which keeps the names and lines for error messages.</summary>
    internal static unsafe byte[] Compile(byte[] source, string name)
    {
        nint L = luaL_newstate();
        try
        {
            if (luaL_loadbufferx(L, source, source.Length, "@" + name, "t") != LUA_OK) throw new InvalidDataException(lua_tostring(L, -1));
            var chunk = new MemoryStream();
            lua_dump(L, (_, block, size, _) =>
            {
                chunk.Write(new ReadOnlySpan<byte>((void*)block, (int)size));
                return 0;
            }, 0);
            return chunk.ToArray();
        }
        finally
        {
            lua_close(L);
        }
    }
}
