/*
 * Checks how TypeHelper turns text into types, signatures into their parts, and those parts into a
 * method. Most tests use a fresh helper, whose own namespace list starts empty; the static GetType
 * is tried against a module that is made during the test. The overload test joins the stages:
 * ParseMethodSignature takes the text apart and SelectMethod picks from the methods of Overloads.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;
using System.Reflection.Emit;
using Engine;
using Morvek.Core;

namespace Morvek.Tests.Types;

public class TypeHelperTests
{
    readonly TypeHelper _helper = new();

    public TypeHelperTests() => TestHost.Get();

    [Theory]
    [InlineData("int", typeof(int))]
    [InlineData("string[]", typeof(string[]))]
    [InlineData("System.Collections.Generic.List`1[int]", typeof(List<int>))]
    [InlineData("System.Collections.Generic.List<int>", typeof(List<int>))]
    [InlineData("System.Collections.Generic.List<int>[]", typeof(List<int>))]
    [InlineData("System.Collections.Generic.Dictionary`2[ int, System.Collections.Generic.Dictionary`2[int,string] ]",
        typeof(Dictionary<int, Dictionary<int, string>>))]
    [InlineData("System.Collections.Generic.Dictionary<int, System.Collections.Generic.Dictionary<int, string>>",
        typeof(Dictionary<int, Dictionary<int, string>>))]
    [InlineData("Engine.GameObject", typeof(GameObject))]
    public void A_type_is_found_by_any_of_its_names(string name, Type expected) => Assert.Same(expected, _helper.ParseFullTypeName(name)?.type);

    /// <summary>
    /// Wrong counts of type arguments, open brackets, empty or unknown arguments and a broken
    /// constraint, as in Nullable&lt;string&gt;, all have to end in null. An exception would fail
    /// the test as well.
    /// </summary>
    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("Nowhere.Nothing")]
    [InlineData("Nothing, Nowhere")]
    [InlineData("a\\,,=[")]
    [InlineData("System.Collections.Generic.List`[int]")]
    [InlineData("System.Collections.Generic.List`x[int]")]
    [InlineData("System.Collections.Generic.List`0[int]")]
    [InlineData("System.Collections.Generic.List`1]int[")]
    [InlineData("System.Collections.Generic.Dictionary`2[int]")]
    [InlineData("System.Collections.Generic.List<int")]
    [InlineData("System.Collections.Generic.List<,int>")]
    [InlineData("System.Collections.Generic.List<Nothing>")]
    [InlineData("System.Nullable<string>")]
    [InlineData("Имя<int>")]
    public void A_name_that_means_nothing_gives_null(string? name) => Assert.Null(_helper.ParseFullTypeName(name));

    [Theory]
    [InlineData("", "*")]
    [InlineData("", "[]")]
    [InlineData("System.Collections.Generic.List<", ">")]
    [InlineData("System.Collections.Generic.List`1[", "]")]
    public void Types_nested_without_end_are_none(string before, string after)
    {
        // The name holds 10,000 levels of pointers, arrays or lists. A parser that followed them
        // by unbounded recursion would overflow the stack, which ends the whole test process and
        // not just this test.
        string name = string.Concat(Enumerable.Repeat(before, 10_000)) + "System.Int32" + string.Concat(Enumerable.Repeat(after, 10_000));
        Assert.Null(_helper.ParseFullTypeName(name));
    }

    [Fact]
    public void Known_types_go_by_their_short_names_too()
    {
        // These spellings have the form that ToGenericTypeString writes, with short type names and
        // no spaces.
        Assert.Same(typeof(List<int>), _helper.FindType("List<Int32>"));
        Assert.Same(typeof(Dictionary<string, object>), _helper.FindType("Dictionary<String,Object>"));
    }

    [Fact]
    public void Types_are_searched_in_the_namespaces_that_were_added()
    {
        Assert.Null(_helper.FindType(nameof(TypeHolder)));
        // Namespaces given with a call are tried as well, and one that holds nothing does not end
        // the search. They are not kept: the list below has a single entry after the same
        // namespace was added twice.
        Assert.Same(typeof(TypeHolder), _helper.FindType(nameof(TypeHolder), ["Nowhere", "Morvek.Core"]));

        _helper.AddNamespace("System.Collections.Generic");
        _helper.AddNamespace("System.Collections.Generic");
        Assert.Single(_helper.namespaceList);
        Assert.Same(typeof(SortedList<int, string>), _helper.ParseFullTypeName("SortedList<int,string>")?.type);

        _helper.ClearNamespace();
        // The type was found a moment ago, yet without its namespace the short name must lead
        // nowhere again.
        Assert.Null(_helper.FindType("SortedList`2"));
    }

    [Fact]
    public void Types_of_modules_that_are_loaded_later_are_found()
    {
        // Both names are asked for before the module exists, so that a failed search that was
        // remembered would show up below.
        Assert.Null(TypeHelper.GetType("Late.Arrival"));
        Assert.Null(TypeHelper.GetType("Late.Arrival, LateModule"));
        // An assembly made with Run access stays loaded until the process ends, so the two
        // searches above need a name that no other test defines.
        Type late = AssemblyBuilder.DefineDynamicAssembly(new("LateModule"), AssemblyBuilderAccess.Run)
            .DefineDynamicModule("m").DefineType("Late.Arrival", TypeAttributes.Public).CreateType();
        Assert.Same(late, TypeHelper.GetType("Late.Arrival, LateModule"));
        Assert.Same(late, TypeHelper.GetType("Late.Arrival"));
    }

    [Theory]
    [InlineData("NativeLua.LuaTable DatabaseTool.DeserializeTable( string table )", "NativeLua.LuaTable", "DatabaseTool.DeserializeTable", null, "string")]
    [InlineData("\n void\n\tFill < int, string >(\n  int,\n  Map<int,string> map,\n  string name )",
        "void", "Fill", "int|string", "int|Map<int,string>|string")]
    [InlineData("Reset()", "", "Reset", null, null)]
    [InlineData("void Reset( )", "void", "Reset", null, "")]
    [InlineData("int Tool.Count", "int", "Tool.Count", null, null)]
    [InlineData("void Cut(int a", "void", "Cut", null, null)]
    public void A_method_signature_is_taken_apart(string signature, string returnType, string name, string? generic, string? arguments)
    {
        // All these texts count as valid, even "void Cut(int a", which is never closed: its name
        // is found and its arguments are null.
        Assert.True(_helper.ParseMethodSignature(signature, out string foundReturn, out string foundName, out var foundGeneric, out var foundArguments));
        Assert.Equal((returnType, name, generic, arguments), (foundReturn, foundName, Joined(foundGeneric), Joined(foundArguments)));

        // Null stays apart from a list that joins to an empty text: "Reset()" gives no argument
        // list, "void Reset( )" gives one.
        static string? Joined(List<string>? names) => names == null ? null : string.Join('|', names);
    }

    /// <summary>
    /// The first word is the type and the trimmed rest is the member, even if it has spaces. A
    /// single word is refused, and both results are then empty texts.
    /// </summary>
    [Theory]
    [InlineData("  int  count of all ", true, "int", "count of all")]
    [InlineData("count", false, "", "")]
    [InlineData(" ", false, "", "")]
    public void A_member_signature_is_taken_apart(string signature, bool valid, string type, string member)
    {
        Assert.Equal(valid, _helper.ParseMemberSignature(signature, out string foundType, out string foundMember));
        Assert.Equal((type, member), (foundType, foundMember));
    }

    [Theory]
    [InlineData("int Pick(int)", "Int32 Pick(Int32)")]
    [InlineData("Pick(string)", "Int32 Pick(System.String)")]
    [InlineData("string Pick<string>(string)", "System.String Pick[String](System.String)")]
    [InlineData("Pick()", "Int32 Pick(Int32)")]
    [InlineData("long Pick(int)", null)]
    [InlineData("Pick<int,int>(int)", null)]
    [InlineData("Pick(Nothing)", null)]
    public void A_signature_selects_the_overload_that_fits(string signature, string? expected)
    {
        _helper.ParseMethodSignature(signature, out string returnType, out string name, out var generic, out var arguments);
        // Reflection promises no order of methods, so they are sorted by token. "Pick()" names no
        // arguments, fits more than one overload and gets the first of them.
        MethodInfo[] methods = [.. typeof(Overloads).GetMethods().OrderBy(method => method.MetadataToken)];
        Assert.Equal(expected, _helper.SelectMethod(methods, name, returnType, arguments, generic)?.ToString());
    }

    [Fact]
    public void Names_are_cut_at_their_dots()
    {
        Assert.Equal("C<D>", TypeHelper.RemoveNamespace("A.B.C<D>", out var spaces));
        Assert.Equal(["A", "B"], spaces!);
        // Dots inside angle brackets do not count, so "D.E" is left alone. A name without a
        // namespace gives null and not an empty list.
        Assert.Equal(["A", "B"], _helper.GetNamespaceList("A.B.C<D.E>")!);
        Assert.Null(_helper.GetNamespaceList("C<D.E>"));
        Assert.Equal("Dictionary<String,List<Int32>>", TypeHelper.ToGenericTypeString(typeof(Dictionary<string, List<int>>)));
    }

    /// <summary>
    /// The order matters: Pick(int) has to stay the first, because the case "Pick()" expects it.
    /// </summary>
    class Overloads
    {
        public static int Pick(int value) => value;
        public static int Pick(string value) => value.Length;
        public static T Pick<T>(T value) => value;
    }
}
