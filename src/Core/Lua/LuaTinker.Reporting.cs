using Morvek.Base;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>Binds managed types, functions and values to Lua.</summary>
public static partial class LuaTinker
{
    /// <summary>
    /// The message handler of calls into Lua: logs the error with its traceback. The caller gets nil for it.
    /// </summary>
    public static readonly lua_CFunction ReportRunTimeError = static L =>
    {
        string error = luaL_tolstring(L, 1, out _);
        luaL_traceback(L, L, error, 1);
        LogError(lua_tostring(L, -1));
        return 0;
    };

    public static void LogError(string? s) => ULogFile.sharedInstance.LogError(s);
    public static void LogError(string? format, params object?[]? args) => ULogFile.sharedInstance.LogError(format, args);
}
