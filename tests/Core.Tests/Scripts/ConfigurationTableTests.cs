using System;
using System.Linq;
using System.Reflection;
using System.Reflection.Emit;
using DBConfig;
using Morvek.Base;

namespace Morvek.Tests.Scripts;

public sealed class ConfigurationTableTests : IDisposable
{
    readonly Table _maps = new(3, 1, 2), _empty = new();
    readonly LogNotes _log = new();

    public ConfigurationTableTests()
    {
        AddModule();
        DBCacheAPI.cacheNames = ["Maps", "Empty"];
        DBCacheAPI.cacheFileNames = ["maps_data", "empty_data"];
        DBCacheAPI.Loaders_Host = [() => _maps.Reads++, () => _empty.Reads++];
        DBCacheAPI.touchLoaders = [new TouchLoader { getAllKeys = () => _maps }, new TouchLoader { getAllKeys = () => _empty }];
        DBCacheAPI.cacheAllLoaders =
        [
            new CacheAllLoader(typeof(Row), id => _maps.Ids.Contains(id.Read<int>()) ? new Row(id) : null, () => _maps.Clears++),
            new CacheAllLoader(typeof(Row), null, null),
        ];
    }

    public void Dispose() => _log.Dispose();

    /// <summary>A game module with the class of one table.</summary>
    static void AddModule()
    {
        if (UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.DBConfig) != null) return;
        ModuleBuilder module = AssemblyBuilder.DefineDynamicAssembly(new AssemblyName("DBConfig"), AssemblyBuilderAccess.Run).DefineDynamicModule("DBConfig");
        TypeBuilder table = module.DefineType("DBConfig.Maps", TypeAttributes.Public);
        ILGenerator code = table.DefineMethod("Reload", MethodAttributes.Public | MethodAttributes.Static, typeof(bool), []).GetILGenerator();
        code.Emit(OpCodes.Ldc_I4_1);
        code.Emit(OpCodes.Ret);
        table.CreateType();
    }

    [Fact]
    public void Tables_are_found_by_their_own_name_and_that_of_their_file()
    {
        Assert.Equal((0, 1, -1, -1, -1), (DBCacheAPI.GetLoaderIndex("Maps"), DBCacheAPI.GetLoaderIndex("empty_data"),
            DBCacheAPI.GetLoaderIndex("MAPS_DATA"), DBCacheAPI.GetLoaderIndex(""), DBCacheAPI.GetLoaderIndex(null)));
        Assert.Null(DBCacheAPI.Get("MAPS_DATA"));
        LuaDBTable? maps = DBCacheAPI.Get("maps_data");
        Assert.NotNull(maps);
        Assert.Same(maps, DBCacheAPI.Get("MAPS_DATA"));
        Assert.Equal((true, true), (DBCacheAPI.TryCacheAll("Maps", out bool read), read));
        Assert.Equal((false, false), (DBCacheAPI.TryCacheAll("Other", out read), read));
        Assert.Equal(1, _maps.Reads);
    }

    [Fact]
    public void A_missing_record_is_logged_unless_the_caller_expects_it()
    {
        LuaDBTable maps = DBCacheAPI.Get("Maps")!;
        Assert.Equal(2, maps.TryGet(2)!.GetID().Read<int>());
        Assert.Null(maps.TryGet(9, ignoreError: true));
        Assert.Null(DBCacheAPI.Get("Empty")!.TryGet("nine", ignoreError: true));
        Assert.Equal(0, _log.Count("is nil"));
        Assert.Null(maps.TryGet(9));
        Assert.Equal(1, _log.Count("maps_data[Int32 : 9] is nil"));
    }

    [Fact]
    public void Ids_come_as_a_list()
    {
        Assert.Equal([3, 1, 2], DBCacheAPI.GetIKeys("Maps")!);
        Assert.Equal([1, 2, 3], DBCacheAPI.GetIKeys("Maps", (a, b) => a.CompareTo(b))!);
        Assert.Null(DBCacheAPI.GetIKeys("Empty"));
        Assert.Null(DBCacheAPI.GetIKeys("Other"));
    }

    [Fact]
    public void A_table_is_reloaded_by_its_class()
    {
        Assert.Equal((true, true), (DBCacheAPI.TryReload("maps_data", out bool result), result));
        Assert.Equal((false, false), (DBCacheAPI.TryReload("Empty", out result), result));
        Assert.Equal((false, false), (DBCacheAPI.TryReload("Other", out result), result));
        Assert.Equal(1, _maps.Clears);
    }

    sealed class Table(params int[] ids) : ILuaDBKeys
    {
        internal int Reads, Clears;

        internal int[] Ids => ids;
        public int Count => ids.Length;
        public SValue Key(int index) => SValue.Writer<int>.invoke(ids[index]);

        public Dataset GetKeys(Dataset keyList)
        {
            foreach (int id in ids) keyList.Add(id);
            return keyList;
        }
    }

    sealed class Row(SValue id) : ILuaDB
    {
        public override SValue GetID() => id;
        public override SValue GetValue(string key) => SValue.nil;
        public override SValue GetValue<T>(EnumInt32<T> key) => SValue.nil;
    }
}
