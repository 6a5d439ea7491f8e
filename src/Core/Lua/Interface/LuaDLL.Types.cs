using System.Runtime.InteropServices;

namespace NativeLua;

partial class LuaDLL
{
    /// <summary>A function that Lua can call: it takes its arguments from the stack and gives the number of results it pushed.</summary>
    public delegate int lua_CFunction(nint L);

    /// <summary>What goes on after a yield.</summary>
    public delegate int lua_KFunction(nint L, int status, nint ctx);

    public delegate nint lua_Reader(nint L, nint ud, out nuint sz);
    public delegate int lua_Writer(nint L, nint p, nuint sz, nint ud);
    public delegate nint lua_Alloc(nint ud, nint ptr, nuint osize, nuint nsize);
    public delegate void lua_Hook(nint L, nint ar);

    /// <summary>An entry of a function table; one without name and function ends the table.</summary>
    public readonly struct luaL_Reg
    {
        public readonly string? name;
        public readonly nint func;

        public luaL_Reg(string? name, lua_CFunction? func)
        {
            if (name == null || func == null) return;
            this.name = name;
            this.func = Callbacks.Pointer(func);
        }
    }

    /// <summary>The library's own record of a function that runs.</summary>
    [StructLayout(LayoutKind.Sequential)]
    public unsafe struct lua_Debug
    {
        public int eventCode;
        public nint pname, pnamewhat, pwhat, psource;
        public int currentline, linedefined, lastlinedefined;
        public byte nups, nparams, isvararg, istailcall;
        public fixed byte short_src[LUA_IDSIZE];
        public nint i_ci;

        public readonly string? name => Marshal.PtrToStringUTF8(pname);
        public readonly string? namewhat => Marshal.PtrToStringUTF8(pnamewhat);
        public readonly string? what => Marshal.PtrToStringUTF8(pwhat);
        public readonly string? source => Marshal.PtrToStringUTF8(psource);
    }
}
