/*
 * Calls static members of the configuration module by reflection, so this code needs no reference
 * to their classes at compile time. Each class finds its target type once through TableModule and
 * passes it to Utils with a member name. Those names come from nameof, so renaming a member here
 * changes which one is called, without a compile error.
 */
using System;
using Morvek.Base;

namespace Plugins.AOT.ProjectAPIBridge.DBConfig;

// The module of the configuration tables, whose classes are called by name.

public static class DBHelper
{
    /// <summary>
    /// Looked up once and then kept, null included, so the module has to be loaded before this
    /// class is first used.
    /// </summary>
    static readonly Type? s_type = TableModule.Find("DBConfig.DBHelper");

    public static void ClearCacheEx() => Utils.RflxStaticCall(s_type, nameof(ClearCacheEx));
}

public static class DBLoadedItems
{
    static readonly Type? s_type = TableModule.Find("DBConfig.DBLoadedItems");

    public static void Reload() => Utils.RflxStaticCall(s_type, nameof(Reload));
    public static void CacheAll() => Utils.RflxStaticCall(s_type, nameof(CacheAll));

    /// <summary>False without the module.</summary>
    public static bool CheckStaticMembers(Type t)
    {
        using GlobalBufferManager.TempArray arguments = GlobalBufferManager.MakeTempArray(t);
        // The pattern turns null, or anything else that is not a true bool, into false.
        return Utils.RflxStaticCall(s_type, nameof(CheckStaticMembers), arguments) is true;
    }
}

public static class TextManager
{
    static readonly Type? s_type = TableModule.Find("DBLocale.TextManager");

    public static void RevertAllLocalizedTextFiles() => Utils.RflxStaticCall(s_type, nameof(RevertAllLocalizedTextFiles));
}

/// <summary>Which tables are read at the start.</summary>
public static class DBAutoLoadList
{
    static readonly Type? s_type = TableModule.Find("DBConfig.DBAutoLoadList");

    /// <summary>False without the module.</summary>
    public static bool enabled
    {
        get => Utils.RflxGetValue(s_type, nameof(enabled)) is true;
        // The reflection setter takes an object, so the bool is passed in boxed form.
        set => Utils.RflxSetValue(s_type, nameof(enabled), GlobalBufferManager.GetBoxedBool(value));
    }
}

static class TableModule
{
    internal static Type? Find(string name) => Utils.ext.FindType(name, AssemblyID.DBConfig, AssemblyID.Assembly_Host);
}
