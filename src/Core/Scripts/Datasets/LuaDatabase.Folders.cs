using System.Diagnostics.CodeAnalysis;
using Morvek.Base;

namespace NativeLua;

partial class LuaDatabase
{
    static string? _ROOT, _LOCAL_ROOT;

    /// <summary>Where the loose files of datasets lie. Null brings both folders back to those of the project.</summary>
    [AllowNull]
    public static string ROOT
    {
        get => _ROOT ?? ProjectPath.LUA_DATABASE_ROOT;
        set => (_ROOT, _LOCAL_ROOT) = (value, value == null ? null : _LOCAL_ROOT);
    }

    /// <summary>Where they were installed; null while the game has set a folder of its own.</summary>
    static string? INSTALLED_ROOT => _ROOT == null ? ProjectPath.LUA_DATABASE_INSTALLED_ROOT : null;

    /// <summary>The same inside the data package.</summary>
    [AllowNull]
    public static string LOCAL_ROOT
    {
        get => _LOCAL_ROOT ?? ProjectPath.LUA_DATABASE_LOCAL_ROOT;
        set => (_LOCAL_ROOT, _ROOT) = (value, value == null ? null : _ROOT);
    }
}
