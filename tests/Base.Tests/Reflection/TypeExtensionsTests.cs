/*
 * Checks type names written as in C# source, the collection of public constants, and the subclass
 * tests.
 */
using System.Collections.Generic;

namespace Morvek.Base.Tests.Values;

public class TypeExtensionsTests
{
    class Layers { public const int Ground = 3; public const string Name = "x"; public static readonly int Later = 5; }
    class MoreLayers : Layers { public const int Water = 4; }

    [Fact]
    public void Types_are_named_as_in_code()
    {
        Assert.Equal("Dictionary<String,List<Int32>>", typeof(Dictionary<string, List<int>>).ToGenericTypeString());
        // The inherited Ground counts too. Name has the wrong type, and Later is a readonly field,
        // not a constant. The set makes the order irrelevant.
        Assert.Equal([3, 4], new SortedSet<int>(typeof(MoreLayers).GetAllPublicConstantValues<int>()));
        Assert.True(typeof(MoreLayers).IsSameOrSubclassOf(typeof(Layers)) && !typeof(Layers).IsSameOrSubclass(typeof(MoreLayers)));
    }
}
