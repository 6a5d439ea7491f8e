using System;
using System.IO;
using System.Text.RegularExpressions;
using static NativeLua.LuaDLL;

namespace Publisher;

static partial class ScriptCompiler
{
    /// <param name="code">The compiled form, which keeps the names and lines for error messages.</param>
    /// <param name="fault">What is wrong with the script, and where, as compilers tell it.</param>
    internal static unsafe bool TryCompile(byte[] source, string name, out byte[] code, out string fault)
    {
        (code, fault) = ([], "");
        nint L = luaL_newstate();
        try
        {
            if (luaL_loadbufferx(L, source, source.Length, "@" + name, "t") != LUA_OK)
            {
                fault = Place().Replace(lua_tostring(L, -1) ?? name, "($1): error: ", 1);
                return false;
            }
            var chunk = new MemoryStream();
            lua_dump(L, (_, block, size, _) =>
            {
                chunk.Write(new ReadOnlySpan<byte>((void*)block, (int)size));
                return 0;
            }, 0);
            code = chunk.ToArray();
            return true;
        }
        finally
        {
            lua_close(L);
        }
    }

    /// <summary>The line in a message of Lua.</summary>
    [GeneratedRegex(":([0-9]+): ")]
    private static partial Regex Place();
}
