/*
 * Reaches static calls, values and types through names typed into the console, and runs Lua
 * scripts again. The cs commands pass their names to the reflection helpers in Utils and print the
 * outcome; arguments and new values go through Parse first, which turns one text into an array of
 * typed values. Lua.Run works apart from these, on the main Lua state.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Game;
using NativeLua;
using static NativeLua.LuaDLL;

namespace PlumeGame;

// Members of classes by their names.
partial class ConsoleCommands
{
    [ConsoleMethod("cs.rscall", "RflxStaticCall( string typeName, string funcName, string parameters, string assemblyName )")]
    public static void cs_rflx_static_call(string typeName, string funcName, string parameters, string assemblyName)
    {
        // Only the exact lower-case "null" means no arguments here. Other spellings go to Parse,
        // where a string part "NULL" becomes one argument that is null.
        object?[]? values = parameters is "" or "null" ? null : Parse(parameters);
        // A text that parses to no parts is also passed as null, not as an empty array.
        object? result = Utils.RflxStaticCall(typeName, funcName, values is { Length: > 0 } ? values : null, assemblyName);
        UDebug.Print("RflxStaticCall( \"{0}\", \"{1}\", ..., \"{2}\" ) -> '{3}'", typeName, funcName, assemblyName, result);
    }

    [ConsoleMethod("cs.rset", "RflxSetValue( string typeName, string memberName, string value, string assemblyName )")]
    public static void cs_rflx_set_value(string typeName, string memberName, string svalue, string assemblyName)
    {
        // Only the first part is used, and further ones are ignored. A text without parts ends the
        // command with nothing set or printed.
        if (Parse(svalue) is not [var value, ..]) return;
        bool isSet = Utils.RflxSetValue(typeName, memberName, value, assemblyName);
        UDebug.Print("RflxSetValue( \"{0}\", \"{1}\", {2}, \"{3}\" ) -> '{4}'", typeName, memberName, value, assemblyName, isSet);
    }

    [ConsoleMethod("cs.rget", "RflxGetValue( string typeName, string memberName, string assemblyName )")]
    public static void cs_rflx_get_value(string typeName, string memberName, string assemblyName) =>
        UDebug.Print(
            "RflxGetValue( \"{0}\", \"{1}\", \"{2}\" ) -> '{3}'", typeName, memberName, assemblyName, Utils.RflxGetValue(typeName, memberName, assemblyName));

    /// <summary>
    /// A type that is not found gives null to print instead of an exception.
    /// </summary>
    [ConsoleMethod("cs.findtype", "RflxGetValue( string typeName, string memberName, string assemblyName )")]
    public static void cs_file_type(string typeName, string assemblyName) =>
        UDebug.Print("'{0}'", Utils.FindType(typeName, assemblyName)?.AssemblyQualifiedName);

    /// <summary>Each part is what it looks like; "null" is none.</summary>
    static object?[] Parse(string text)
    {
        Message.Params? parsed = [];
        Message.ParseParams(ref parsed, text, null);
        // Parts of unknown type, empty strings and "null" in any case become null, which is how a
        // member can be set to null. Other parts keep the value that ParseParams gave them.
        return Array.ConvertAll(parsed!.ToArray(), static part => part.Type switch
        {
            Message.DataType.Unknown => null,
            Message.DataType.String when part.Value is "" || "null".Equals(part.Value as string, StringComparison.OrdinalIgnoreCase) => null,
            _ => part.Value,
        });
    }

    [ConsoleMethod("lua.dofile", "run a lua script from file")]
    public static void lua_run_file(string path) => Lua.Run(path);

    /// <summary>Runs a script of the game once more, with variables of its own.</summary>
    public static class Lua
    {
        static readonly LuaTasker.RawSourceLoaderFunc s_load = static (L, name) => SourceCache.Get(L).RawLoadFromFile(name, false);

        /// <param name="assetPath">Below the data folder, such as "LuaRoot/Hints.lua".</param>
        public static void Run(string assetPath)
        {
            // Other endings return without a message.
            if (!assetPath.EndsWith(".lua") && !assetPath.EndsWith(".luac")) return;
            // The loader gets a path relative to LuaTinker.ROOT, with forward slashes on every
            // platform.
            string file = StringUtils.MakeRelativePath(LuaTinker.ROOT, $"{ProjectPath.GetAssetRoot()}/{assetPath}").Replace('\\', '/');
            // Must come before the state is fetched; if that is still 0, nothing runs.
            LuaStartup.Ensure();
            nint L = LuaTasker.GetLuaMainThread();
            if (L == 0) return;
            int top = lua_gettop(L);
            try
            {
                lua_newtable(L);
                // The index top + 1 is that of the table just pushed, so nothing may be pushed
                // between the two calls.
                LuaTasker.RunFileOnMainThreadEx(file, s_load, EnvType.Default, top + 1);
            }
            finally
            {
                // Removes the table and any results, after an exception too, so repeated runs do
                // not fill the stack.
                lua_settop(L, top);
            }
        }
    }
}
