/*
 * Mirrors constants of Lua 5.2's C interface, so that the wrappers in this class and their callers
 * pass and compare the same numbers as the native library. The values must match the build of that
 * library. As they are const, the compiler copies them into assemblies that use them, so a change
 * reaches those only when they are compiled again.
 */
namespace NativeLua;

partial class LuaDLL
{
    public const string LUADLL = "Morvek_NativeLua";

    /// <summary>Shorter text goes to the library without an allocation.</summary>
    public const int MAX_STACKALLOC_SIZE = 10240;

    public const string LUA_VERSION_MAJOR = "5", LUA_VERSION_MINOR = "2", LUA_VERSION_RELEASE = "4";
    public const int LUA_VERSION_NUM = 502;
    public const string LUA_VERSION = "Lua 5.2", LUA_RELEASE = "Lua 5.2.4";
    public const string LUA_ENV = "_ENV";

    public const int LUA_MULTRET = -1;
    public const int LUAI_MAXSTACK = 1000000;
    /// <summary>
    /// -1000000 - 1000 gives -1001000, beyond the reach of a real stack index; luaL_getmetatable
    /// passes it to lua_getfield to read from the registry.
    /// </summary>
    public const int LUAI_FIRSTPSEUDOIDX = -LUAI_MAXSTACK - 1000, LUA_REGISTRYINDEX = LUAI_FIRSTPSEUDOIDX;
    public const int LUA_RIDX_MAINTHREAD = 1, LUA_RIDX_GLOBALS = 2, LUA_RIDX_LAST = LUA_RIDX_GLOBALS;
    public const int LUA_MINSTACK = 20;
    public const int LUA_NOREF = -2, LUA_REFNIL = -1;
    public const int LUA_IDSIZE = 60;

    /// <summary>
    /// luaL_loadfilex returns LUA_ERRFILE itself when reading the file fails, before Lua is called
    /// to load.
    /// </summary>
    public const int LUA_OK = 0, LUA_YIELD = 1, LUA_ERRRUN = 2, LUA_ERRSYNTAX = 3, LUA_ERRMEM = 4, LUA_ERRGCMM = 5, LUA_ERRERR = 6,
        LUA_ERRFILE = 7;

    public const int LUA_TNONE = -1, LUA_TNIL = 0, LUA_TBOOLEAN = 1, LUA_TLIGHTUSERDATA = 2, LUA_TNUMBER = 3, LUA_TSTRING = 4,
        LUA_TTABLE = 5, LUA_TFUNCTION = 6, LUA_TUSERDATA = 7, LUA_TTHREAD = 8, LUA_NUMTAGS = 9;

    public const int LUA_OPADD = 0, LUA_OPSUB = 1, LUA_OPMUL = 2, LUA_OPDIV = 3, LUA_OPMOD = 4, LUA_OPPOW = 5, LUA_OPUNM = 6;
    public const int LUA_OPEQ = 0, LUA_OPLT = 1, LUA_OPLE = 2;

    public const int LUA_GCSTOP = 0, LUA_GCRESTART = 1, LUA_GCCOLLECT = 2, LUA_GCCOUNT = 3, LUA_GCCOUNTB = 4, LUA_GCSTEP = 5,
        LUA_GCSETPAUSE = 6, LUA_GCSETSTEPMUL = 7, LUA_GCSETMAJORINC = 8, LUA_GCISRUNNING = 9, LUA_GCGEN = 10, LUA_GCINC = 11;
}
