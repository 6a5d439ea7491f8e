/*
 * Checks how values cross between C# and a Lua state in both directions. Values go in through
 * PushObject, GPush, a functor call or a Table, and come out through ReadObjectAsType,
 * ReadObjectAsLuaType, GRead or Pop. Most tests run a line of Lua to leave a value on the stack of
 * L and then compare the C# result, while several also count stack slots or logged errors, since a
 * read must leave its value in place and a pop must not.
 */
using System;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua.Tests;

public sealed class ValueTests : LuaFixture
{
    /// <summary>
    /// Its underlying type is long, so the enum cases also cover one that is not based on int.
    /// </summary>
    enum Wide : long { Two = 2 }

    [Fact]
    public void Arguments_are_read_without_asking_the_library() => Assert.True(StackValues.AreKnown);

    /// <summary>
    /// Lua prints numbers with 14 significant digits, so the largest ulong shows as
    /// 1.844674407371e+19. Byte and char go in as userdata, not as numbers.
    /// </summary>
    [Theory]
    [InlineData(5, "number 5")]
    [InlineData(-3L, "number -3")]
    [InlineData((short)-3, "number -3")]
    [InlineData(4294967295u, "number 4294967295")]
    [InlineData(18446744073709551615ul, "number 1.844674407371e+19")]
    [InlineData(0.5f, "number 0.5")]
    [InlineData(DayOfWeek.Friday, "number 5")]
    [InlineData(Wide.Two, "number 2")]
    [InlineData("日本", "string 日本")]
    [InlineData(true, "boolean true")]
    [InlineData(null, "nil nil")]
    [InlineData((byte)1, "userdata")]
    [InlineData('a', "userdata")]
    public void An_object_is_pushed_by_its_own_type(object? value, string expected)
    {
        PushObject(L, value);
        Assert.Equal(1, lua_gettop(L));
        // Setting the global pops the value, so Lua's own type and tostring can judge it by name.
        lua_setglobal(L, "v");
        Assert.StartsWith(expected, Eval("type(v) .. ' ' .. tostring(v)"));
        if (expected == "userdata") return;
        lua_getglobal(L, "v");
        // Long, ulong and null take no part in the way back; the pattern also keeps null away from
        // GetType.
        if (value is int or uint or short or float or string or bool or Enum) Assert.Equal(value, ReadObjectAsType(L, value.GetType(), -1));
    }

    /// <summary>
    /// Whole numbers wrap to the wanted width, as 70000 - 65536 = 4464 for ushort, but 1e20 as int
    /// stops at int.MaxValue. A nil or a table gives null without a log entry, while text that is
    /// no number gives null and two entries.
    /// </summary>
    [Theory]
    [InlineData("-1", typeof(uint), 4294967295u)]
    [InlineData("70000", typeof(ushort), (ushort)4464)]
    [InlineData("3.9", typeof(int), 3)]
    [InlineData("1e20", typeof(int), int.MaxValue)]
    [InlineData("0.5", typeof(string), "0.5")]
    [InlineData("2", typeof(bool), true)]
    [InlineData("'12'", typeof(int), 12)]
    [InlineData("true", typeof(int), 1)]
    [InlineData("nil", typeof(int), null)]
    [InlineData("{}", typeof(int), null)]
    [InlineData("'x'", typeof(int), null, 2)]
    [InlineData("1", typeof(object), 1)]
    [InlineData("0.5", typeof(System.IComparable), 0.5)]
    [InlineData("2", typeof(int?), 2)]
    [InlineData("9007199254740991", typeof(long), 9007199254740991)]
    [InlineData("-1", typeof(ulong), ulong.MaxValue)]
    [InlineData("1", typeof(Version), null, 2)]
    [InlineData("io.stdout", typeof(object), null, 2)]
    public void A_value_is_read_as_the_wanted_type(string expression, Type type, object? expected, int logged = 0)
    {
        Run("return " + expression);
        Assert.Equal(expected, ReadObjectAsType(L, type, -1));
        // The value must still be on the stack after the read, hence the height of 1.
        Assert.Equal((1, logged), (lua_gettop(L), TakeErrors().Length));
    }

    /// <summary>
    /// A number becomes an int when it is whole and fits: 3.0 gives 3, while 2147483648 is one
    /// above int.MaxValue and stays a double.
    /// </summary>
    [Theory]
    [InlineData("3.0", 3)]
    [InlineData("3.5", 3.5)]
    [InlineData("2147483648", 2147483648.0)]
    [InlineData("'x'", "x")]
    [InlineData("false", false)]
    [InlineData("nil", null)]
    public void A_value_is_read_as_what_it_is(string expression, object? expected)
    {
        Run("return " + expression);
        Assert.Equal(expected, ReadObjectAsLuaType(L, -1));
    }

    [Fact]
    public void Typed_reads_keep_the_low_bits()
    {
        Run("return 300, 200, 4294967296, -1, 0, '12', {}");
        // 300 - 256 = 44, 200 - 256 = -56, and 4294967296 is 2^32, whose low 32 bits are 0.
        Assert.Equal((44, -56, 0, 4294967295u), (GRead<byte>.Invoke(L, 1), GRead<sbyte>.Invoke(L, 2), GRead<int>.Invoke(L, 3), GRead<uint>.Invoke(L, 4)));
        // The number 0 counts as true, as in Lua, and a table read as int or string gives 0 or an
        // empty string.
        Assert.Equal((true, 12, 0, ""), (GRead<bool>.Invoke(L, 5), GRead<int>.Invoke(L, 6), GRead<int>.Invoke(L, 7), GRead<string>.Invoke(L, 7)));
        Assert.Equal(DayOfWeek.Sunday, Pop<DayOfWeek>(L));
        Assert.Throws<LuaException>(() => Pop<Version>(L));
        // Both pops took their slot, the failed one too: 7 - 2 = 5.
        Assert.Equal(5, lua_gettop(L));
    }

    [Fact]
    public void Any_value_can_be_an_argument_and_a_field()
    {
        var place = new System.Numerics.Vector2(1, 2);
        Run("t = {} function keep(a, b) t.a, t.b = a, b end");
        var keep = new LuaFunctor(L, "keep", false, null, null);
        keep.Invoke(9007199254740991, place);
        using var table = new Table(L, "t");
        Assert.Equal((9007199254740991, place), (table.Get<long>("a"), table.Get<System.Numerics.Vector2>("b")));
        table.Set("a", ulong.MaxValue);
        table.Set("b", (int?)5);
        table.Set("c", place);
        Assert.Equal((ulong.MaxValue, 5, place), (table.Get<ulong>("a"), table.Get<int>("b"), table.Get<System.Numerics.Vector2>("c")));
        // By now the field holds the ulong, so asking for a vector throws; nothing is logged
        // besides.
        Assert.Throws<LuaException>(() => table.Get<System.Numerics.Vector2>("a"));
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void A_function_of_Lua_can_be_called_as_a_delegate()
    {
        Run("return string.upper");
        lua_CFunction upper = GRead<lua_CFunction>.Invoke(L, -1)!;
        GPush<lua_CFunction>.Invoke(L, upper);
        // Slots 1 and 2 hold the function that Lua left and the one pushed from the delegate; both
        // must lead to the same C function.
        Assert.True(lua_rawequal(L, -1, -1) && lua_tocfunction(L, 1) == lua_tocfunction(L, 2));
        lua_settop(L, 0);
        lua_pushstring(L, "a");
        // The tuple is evaluated from left to right, so the call has put its result on top before
        // lua_tostring reads it.
        Assert.Equal((1, "A"), (upper(L), lua_tostring(L, -1)));
        lua_settop(L, 0);
        Assert.Contains("string expected", Assert.Throws<LuaException>(() => upper(L)).Message);
    }

    [Fact]
    public void Hooks_go_first_and_their_faults_do_not_count()
    {
        Hooks.PushObject fails = static (_, _) => throw new InvalidOperationException("hook");
        Hooks.PushObject versions = static (L, value) =>
        {
            if (value is not Version version) return false;
            lua_pushstring(L, version.ToString());
            return true;
        };
        Hooks.ReadObject parse = static (L, index, luaType, type) =>
            (type == typeof(Version), type == typeof(Version) ? Version.Parse(lua_tostring(L, index)) : null);
        // The failing hook stands first, so the push succeeds only if its exception is logged and
        // the next hook is still asked.
        Hooks.FP_PushObject.AddRange([fails, versions]);
        Hooks.FP_ReadObject.Add(parse);
        try
        {
            PushObject(L, new Version(1, 2));
            Assert.Equal(LUA_TSTRING, lua_type(L, 1));
            Assert.Equal(new Version(1, 2), ReadObjectAsType(L, typeof(Version), 1));
            Assert.Single(TakeErrors());
        }
        finally
        {
            // The hook lists are static and would otherwise act on later tests.
            Hooks.FP_PushObject.Clear();
            Hooks.FP_ReadObject.Clear();
        }
    }
}
