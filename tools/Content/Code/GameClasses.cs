using System;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Runtime.Loader;
using Engine;

namespace Content;

/// <summary>The game's classes, which know what may stand in tables and in components. An update may bring modules, and with them other classes.</summary>
/// <param name="folder">Holds the game's compiled modules and those that they use.</param>
sealed class GameClasses(string folder, SourceTree tree) : AssemblyLoadContext
{
    /// <summary>Its classes are in no module of the game; scenes for developers have some.</summary>
    const string Program = "Player";

    /// <summary>Null when there is no such module here; <see cref="Lacks"/> tells whether it is missing.</summary>
    internal Assembly? FindModule(string name)
    {
        if (name == typeof(Component).Assembly.GetName().Name) return typeof(Component).Assembly;
        if (FindFile(name) is not { } file) return null;
        try
        {
            return LoadFromAssemblyName(new AssemblyName(name));
        }
        catch (BadImageFormatException)
        {
            throw new ContentException(file, 1, "this is no compiled module");
        }
    }

    /// <summary>False also when there are no modules at all: then nobody can tell.</summary>
    internal bool Lacks(string module) => module != Program && FindModule(module) == null && Directory.EnumerateFiles(folder, "*.dll").Any();

    /// <summary>
    /// A function of the game's module of the tables: from a table's file, a field and its value it says what is wrong there. Null when the game has none.
    /// </summary>
    internal Func<string, string, JsonNode, string?>? FindTableCheck() => FindModule("DBConfig")?.GetType("DBConfig.DBCache")
        ?.GetMethod("FindFault", [typeof(string), typeof(string), typeof(JsonNode)])?.CreateDelegate<Func<string, string, JsonNode, string?>>();

    /// <summary>Modules of the engine are those of this tool: a component must be one here too.</summary>
    protected override Assembly? Load(AssemblyName name) =>
        File.Exists(Path.Combine(AppContext.BaseDirectory, name.Name + ".dll")) || FindFile(name.Name!) is not { } file ? null : LoadFromAssemblyPath(file);

    string? FindFile(string module)
    {
        string file = Path.GetFullPath(tree.FindModule(module) ?? Path.Combine(folder, module + ".dll"));
        return File.Exists(file) ? file : null;
    }
}
