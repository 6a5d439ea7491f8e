using System.Collections.Generic;
using System.Linq;
using System.Runtime.CompilerServices;
using Xunit.Sdk;
using Xunit.v3;

[assembly: TestCollectionOrderer(typeof(Game.Tests.TestOrder))]

namespace Game.Tests;

/// <summary>All tests share one running game: its code is loaded before the first of them, and the one that ends it comes last.</summary>
public sealed class TestOrder : ITestCollectionOrderer
{
    public IReadOnlyCollection<TTestCollection> OrderTestCollections<TTestCollection>(IReadOnlyCollection<TTestCollection> testCollections)
        where TTestCollection : ITestCollection =>
        [.. testCollections.OrderBy(static tests => tests.TestCollectionDisplayName.Contains(nameof(Boot.BaseMainTests)))];

    // Facades look for these modules once, at their first use.
    [ModuleInitializer]
    internal static void LoadGameModules() => _ = (typeof(global::Main).Assembly, typeof(DBConfig.DBCache).Assembly, typeof(NetProto.FormMessage).Assembly);
}
