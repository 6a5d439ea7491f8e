using System.Collections.Generic;
using Engine;

namespace Morvek.Base.Tests.Values;

public unsafe class UnsafeTests
{
    [Fact]
    public void BytesCompareUnsigned()
    {
        byte* a = stackalloc byte[] { 1, 0x80, 0 }, b = stackalloc byte[] { 1, 0x7F, 0xFF };
        Assert.Equal((1, -255, 0, 0), (Unsafe.memcmp(a, b, 3), Unsafe.memcmp(a + 2, b + 2, 1), Unsafe.memcmp(a, b, 1), Unsafe.memcmp(a, b, -1)));
    }

    [Fact]
    public void ValuesAreCopiedOnlyWhereTheyFit()
    {
        byte* room = stackalloc byte[16];
        var vector = new Vector3(1, 2, 3);
        string text = "x";
        Assert.Equal((0, 12, 0), (Unsafe.memcpy(room, ref vector, 11), Unsafe.memcpy(room, ref vector, 16), Unsafe.memcpy(room, ref text, 16)));
        Assert.Equal((vector, null), (Unsafe.deref<Vector3>(room), Unsafe.deref<string>(room)));
    }

    class Layers { public const int Ground = 3; public const string Name = "x"; public static readonly int Later = 5; }
    class MoreLayers : Layers { public const int Water = 4; }

    [Fact]
    public void TypesAreNamedAsInCode()
    {
        Assert.Equal("Dictionary<String,List<Int32>>", typeof(Dictionary<string, List<int>>).ToGenericTypeString());
        Assert.Equal([3, 4], new SortedSet<int>(typeof(MoreLayers).GetAllPublicConstantValues<int>()));
        Assert.True(typeof(MoreLayers).IsSameOrSubclassOf(typeof(Layers)) && !typeof(Layers).IsSameOrSubclass(typeof(MoreLayers)));
    }
}
