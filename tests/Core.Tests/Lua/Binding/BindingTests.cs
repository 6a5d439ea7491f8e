/*
 * Runs Lua scripts that register members of the Demo classes through LuaTinker, and checks the
 * values they get back and the errors that are logged. The constructor allows the test assembly's
 * types and binds a fresh context to the fixture's state L before a test runs. Run executes a
 * script, whose globals stay for later calls in the same test. Eval gives the text of an
 * expression, and TakeErrors hands over the logged errors and forgets them, so a check sees those
 * since the last one. Calc.Count and Calc.Half are static and outlive a test.
 */
using Demo;
using static NativeLua.LuaDLL;

namespace NativeLua.Tests;

public sealed class BindingTests : LuaFixture
{
    readonly LuaTinker.Context _context = new();

    public BindingTests()
    {
        // DefineClass gives nil for types that were not allowed, so this has to come before the
        // scripts of the tests.
        LuaTinker.AllowTypes(typeof(Calc).Assembly);
        LuaTinker.CurrentContext = _context;
        _context.Initialize(L);
    }

    public override void Dispose()
    {
        // The fixture is disposed while the context is still current; afterwards the static
        // reference is cleared, so that the next test does not meet this one's context.
        base.Dispose();
        LuaTinker.CurrentContext = null;
    }

    /// <summary>
    /// One chain registers constructors, methods, fields and properties, with or without declared
    /// types. A constructor gets its name from its number of parameters: ctor() gives new, and
    /// ctor('int, string') gives new_2. A second argument to method gives the member another name,
    /// so the string overload of Add is called Join beside the int one.
    /// </summary>
    [Fact]
    public void A_script_uses_the_members_that_it_registered()
    {
        Run("""
            meta = LuaTinker.DefineClass('Demo.Calc'):ctor():ctor('int, string'):method('int Add( int a, int b )')
                :method('string Add(string, string)', 'Join'):method('Self'):method('bool IsSelf(Demo.Calc)'):method('bool TryHalve')
                :sfield('int Count'):sfield('Limit'):field('float Factor'):prop('string Label'):prop('Start')
                :smethod('int Twice'):sprop('double Half'):EndDefine()
            o = Demo.Calc.new()
            """);
        // '4' is converted to a number, and the parameter missing from o:Add(2) counts as 0, which
        // gives 2 + 0 = 2.
        Assert.Equal("5 5 2 ab", Eval("table.concat({ o:Add(2, 3), o:Add('4', 1), o:Add(2), o:Join('a', 'b') }, ' ')"));
        Run("Demo.Calc.Count = 7 o.Factor = 2.5 o.Label = 'x' Demo.Calc.Half = 0.25");
        Assert.Equal((7, 0.25), (Calc.Count, Calc.Half));
        // Limit is a constant registered with sfield, yet it is read through the object here.
        // Twice(2, 1) is 2 * 2 + 1 = 5.
        Assert.Equal("7 2.5 x 0.25 100 5", Eval("table.concat({ Demo.Calc.Count, o.Factor, o.Label, Demo.Calc.Half, o.Limit, Demo.Calc.Twice(2, 1) }, ' ')"));
        // Self hands back the very userdata that the script holds, so rawequal is true. TryHalve
        // is called without its out parameter, and its bool is the first result.
        Assert.Equal("true", Eval("rawequal(o:Self(), o) and o:IsSelf(o) and o:TryHalve(4) and not o:TryHalve(3)"));
        Assert.Equal("3 y", Eval("Demo.Calc.new_2(3, 'y').Start .. ' ' .. Demo.Calc.new_2(3, 'y').Label"));
        // The class table can be called to make an object, and defining the class again returns
        // the table that is already there.
        Assert.Equal("userdata true", Eval("type(meta()) .. ' ' .. tostring(rawequal(LuaTinker.DefineClass('Demo.Calc'), Demo.Calc))"));
        Assert.Empty(TakeErrors());
    }

    /// <summary>nil is false, and no object; it is no number.</summary>
    [Theory]
    [InlineData("", "100 True 0 Wild all")]
    [InlineData("5, false", "5 False 0 Wild all")]
    [InlineData("nil, nil, nil, 0, nil", "100 False 0 Calm none")]
    public void An_argument_that_is_left_out_has_the_methods_own_default(string arguments, string expected)
    {
        // Reach is registered by name alone, so its defaults come from the managed method. In the
        // last row, nil gives the float its default 100, but makes the bool False and the string
        // null, which prints as none. Mood 0 is Calm, whereas a mood left out stays Wild.
        Run("LuaTinker.DefineClass('Demo.Calc'):ctor():method('Reach')");
        Assert.Equal(expected, Eval($"Demo.Calc.new():Reach({arguments})"));
    }

    /// <summary>
    /// A refused write logs one error and leaves the old value. Seven come from the script: a table
    /// for Place, two tables for Factor and Label, then 5 and 'fast', then two nils, since neither
    /// a struct nor a float can be null.
    /// </summary>
    [Fact]
    public void What_is_no_value_of_the_type_is_told_and_changes_nothing()
    {
        Run("""
            LuaTinker.DefineClass('Demo.Spot'):ctor('int'):field('X')
            LuaTinker.DefineClass('Demo.Calc'):ctor():field('Place'):field('Factor'):prop('Label'):method('Reach'):method('Feel')
            o = Demo.Calc.new()
            o.Label, o.Place = 'x', Demo.Spot.new_1(4)
            o.Place = { X = 3 }
            o.Factor, o.Label = {}, {}
            o.Place, o.Factor = 5, 'fast'
            o.Place, o.Factor = nil, nil
            """);
        Assert.Equal("4 1 x", Eval("o.Place.X .. ' ' .. o.Factor .. ' ' .. o.Label"));
        string[] errors = TakeErrors();
        // The 5 is the script line of the first refused write, o.Place = { X = 3 }. Place keeps
        // the 4 from new_1(4).
        Assert.Contains(":5: Demo.Calc.Place: System.InvalidCastException: A table is no Spot.", errors[0]);
        Assert.Equal(7, errors.Length);
        // The parentheses turn a call without results into nil, so that Eval has a value to print.
        Assert.Equal("nil", Eval("(o:Reach('far'))"));
        Assert.Equal(2, TakeErrors().Length);
        // The parameters of Feel are nullable: 7 becomes Wild, '3' becomes 3, and what is left out
        // becomes null, which prints as nothing.
        Assert.Equal("Wild 3,Calm , ", Eval("o:Feel(7, '3') .. ',' .. o:Feel(0) .. ',' .. o:Feel()"));
        Assert.Empty(TakeErrors());
    }

    /// <summary>
    /// The first definition registers the constructor and Label, the later ones just Add. The three
    /// names must lead to one set of members, or Demo.Reckoner.new and a:Add would be missing. A
    /// further alias does not replace an earlier one.
    /// </summary>
    [Fact]
    public void Scripts_that_define_the_same_class_share_its_members()
    {
        Run("LuaTinker.DefineClass('Demo.Calc', 'C'):ctor():prop('Label')");
        foreach (string again in (string[])["'Demo.Calc', 'C'", "'Demo.Calc', 'Reckoner'", "'Demo.Calc'"])
        {
            Run($"LuaTinker.DefineClass({again}):method('int Add(int,int)')");
        }
        Run("a, b, c = Demo.C.new(), Demo.Reckoner.new(), Demo.Calc.new() a.Label = 'x'");
        Assert.Equal("x3 3 3", Eval("a.Label .. a:Add(1, 2) .. ' ' .. b:Add(1, 2) .. ' ' .. c:Add(1, 2)"));
        Assert.Equal("true true", Eval("tostring((LuaTinker.IsClassDefined('Demo.Reckoner'))) .. ' ' .. tostring((LuaTinker.IsClassDefined('Demo.C')))"));

        // It is found as a base by its full name, too.
        Run("LuaTinker.DefineClass('Demo.Root', 'R'):field('Depth') LuaTinker.DefineClass('Demo.Middle'):base('Demo.Root')");
        // The object a was made before its class had a base, and still finds Depth, with its
        // initial value 1, by way of Middle.
        Run("LuaTinker.DefineClass('Demo.Calc'):base('Demo.Middle')");
        Assert.Equal("1", Eval("a.Depth"));

        // Two of one name: the later one has it, and the objects of the other keep their members.
        Run("LuaTinker.DefineClass('Demo.Pine+Cone'):ctor():field('Seeds') make = Demo.Cone.new");
        // The variable make still holds the constructor of Pine's Cone after the name Demo.Cone
        // has gone to Fir's. The collection would free the first class's members if the name alone
        // kept them alive; Seeds is still 30.
        Run("LuaTinker.DefineClass('Demo.Fir+Cone'):ctor() collectgarbage()");
        Assert.Equal("30", Eval("make().Seeds"));
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void Calls_of_scripts_into_managed_code_are_counted()
    {
        Run("LuaTinker.DefineClass('Demo.Calc'):ctor():method('int Add(int,int)'):prop('string Label') o = Demo.Calc.new()");
        int before = APICrossCounter.lua2host_call;
        Run("o.Label = o.Label .. o:Add(1, 2) LuaTinker.ClearUsing()");
        // Four crossings: the read of Label, the call of Add, the write of Label, and ClearUsing.
        // The counter is static, so it is compared with its value from before.
        Assert.Equal(before + 4, APICrossCounter.lua2host_call);
    }

    /// <summary>
    /// The object o exists before Add, Twice and the base are registered, so members must be looked
    /// up when they are used, not when the object is made. Twice(2, 6) is 2 * 2 + 6 = 10.
    /// </summary>
    [Fact]
    public void Scripts_can_define_a_class_again_and_add_members_for_all_its_objects()
    {
        Run("LuaTinker.DefineClass('Demo.Calc'):ctor():prop('Start') o = Demo.Calc.new()");
        Run("LuaTinker.DefineClass('Demo.Calc'):ctor():method('int Add(int,int)'):smethod('Twice')");
        Assert.Equal("0 5 10 0", Eval("table.concat({ o.Start, o:Add(2, 3), Demo.Calc.Twice(2, 6), Demo.Calc.new().Start }, ' ')"));
        Run("LuaTinker.DefineClass('Demo.Root'):field('int Depth') LuaTinker.DefineClass('Demo.Middle'):base('Demo.Root')");
        Run("LuaTinker.DefineClass('Demo.Calc'):base('Demo.Middle') o.Depth = 7");
        Assert.Equal("7", Eval("o.Depth"));
        Assert.Empty(TakeErrors());
    }

    /// <summary>
    /// No overload of Add takes a single int. The member reads as nil, and the one error lists the
    /// signatures that exist, with full type names. Registering one of those makes Add usable on
    /// the same object.
    /// </summary>
    [Fact]
    public void A_method_registered_with_wrong_arguments_is_told_with_the_right_ones()
    {
        Run("LuaTinker.DefineClass('Demo.Calc'):ctor():method('Add(int)') o = Demo.Calc.new()");
        Assert.Equal("nil", Eval("o.Add"));
        const string Advice = "'Add'; name it in Types.lua as one of Add(System.Int32,System.Int32), Add(System.String,System.String)";
        Assert.EndsWith(Advice, Assert.Single(TakeErrors()));
        Run("LuaTinker.DefineClass('Demo.Calc'):method('Add(System.String,System.String)')");
        Assert.Equal("ab", Eval("o:Add('a', 'b')"));
    }

    [Fact]
    public void What_a_class_does_not_have_is_nil_and_logged_once()
    {
        Run("LuaTinker.DefineClass('Demo.Calc'):ctor():method('int Add(int,int)'):prop('Start') o = Demo.Calc.new()");
        Assert.Equal("nil", Eval("o.Nope"));
        // The quoted chunk shows that Eval wraps its expression in return tostring(...), which is
        // why expected values are texts.
        Assert.Equal("[string \"return tostring(o.Nope)\"]:1: Demo.Calc has no 'Nope'", Assert.Single(TakeErrors()));
        Run("o.Nope = 1");
        Assert.Single(TakeErrors());
        // Writing over a method is dropped without a log entry, unlike the write to the unknown
        // name above, and Add keeps working.
        Run("o.Add = 1");
        Assert.Equal("3", Eval("o:Add(1, 2)"));
        Assert.Empty(TakeErrors());
        // Start belongs to objects. Reading it from the class table raises a Lua error instead of
        // giving nil, hence the pcall.
        Assert.Equal("false", Eval("(pcall(function() return Demo.Calc.Start end))"));
    }

    /// <summary>
    /// Scripts can put values of their own into the class table, and objects find them: a foreign
    /// userdata comes back as itself, and Twice(3) calls Add(3, 3) for 6. The checks after that try
    /// to misuse the member functions and metatables.
    /// </summary>
    [Fact]
    public void Scripts_cannot_break_the_way_to_the_members()
    {
        Run("""
            meta = LuaTinker.DefineClass('Demo.Calc'):ctor():method('int Add(int,int)'):prop('Label')
            o = Demo.Calc.new()
            meta.out, meta.Twice = io.stdout, function(self, a) return self:Add(a, a) end
            """);
        Assert.Equal("true 6", Eval("tostring(o.out == io.stdout) .. ' ' .. o:Twice(3)"));
        // A foreign userdata in place of the object, or no object, gives nil without a log entry.
        Assert.Equal("nil nil", Eval("tostring(o.Add(io.stdout, 1, 2)) .. ' ' .. tostring(o.Add())"));
        Assert.Empty(TakeErrors());
        // Setting an upvalue of a member function must not change what it calls: 1 + 2 is still 3.
        Assert.Equal("3", Eval("(function() local add = o.Add debug.setupvalue(add, 2, 'x') return add(o, 1, 2) end)()"));
        // setupvalue returns nothing when there is no such upvalue, so nil shows that __index
        // offers none to scripts.
        Assert.Equal("nil", Eval("(debug.setupvalue(meta.__index, 1, 5))"));
        // Exchanging the metatable of an object raises an error, so pcall gives false.
        Assert.Equal("false", Eval("pcall(debug.setmetatable, o, getmetatable(io.stdout))"));
    }

    /// <summary>
    /// A throwing method gives the script no results and a throwing getter gives nil, and the
    /// script goes on in both cases. Fail logs two entries, first the script position with the
    /// exception's message, then the method's name; Broken logs one.
    /// </summary>
    [Fact]
    public void An_exception_is_logged_and_reaches_no_script()
    {
        Run("LuaTinker.DefineClass('Demo.Calc'):ctor():method('Fail'):prop('Broken'):prop('Start'):method('IsSelf') o = Demo.Calc.new()");
        Assert.Equal("0 nil", Eval("select('#', o:Fail()) .. ' ' .. tostring(o.Broken)"));
        string[] log = TakeErrors();
        Assert.Equal(("InvokeInstanceMethod: Fail", 3), (log[1], log.Length));
        Assert.Matches("^\\[string .*:1: .*no way", log[0]);
        Assert.Contains("no value", log[2]);
        // The operator 'and' makes sure that System.Object is defined before its constructor is
        // looked up. The two refused steps, writing a property without a setter and passing an
        // object that is no Calc, log three entries together.
        Run("o.Start = 5 o:IsSelf(LuaTinker.DefineClass('System.Object'):ctor() and System.Object.new())");
        Assert.Equal(3, TakeErrors().Length);
        Assert.Equal("0", Eval("o.Start"));
    }

    /// <summary>
    /// base takes the direct base class: Demo.Root is refused for Demo.Calc because Middle stands
    /// between them. The links are made one by one, Middle to Root and Calc to Middle, and a base
    /// can be given as a class table or by name.
    /// </summary>
    [Fact]
    public void Members_of_base_classes_are_found_through_their_links()
    {
        Run("""
            LuaTinker.DefineClass('Demo.Root'):field('int Depth'):method('Name')
            calc = LuaTinker.DefineClass('Demo.Calc'):ctor():base('Demo.Root')
            """);
        Assert.Equal("\"Demo.Calc\" is not base on \"Demo.Root\"!", Assert.Single(TakeErrors()));
        Run("""
            LuaTinker.DefineClass('Demo.Middle'):base(Demo.Root)
            calc:base('Demo.Middle')
            o = Demo.Calc.new()
            o.Depth = 3
            """);
        // Name is registered on Root, but the virtual call reaches Calc's override.
        Assert.Equal("3 calc", Eval("o.Depth .. ' ' .. o:Name()"));
        Assert.Empty(TakeErrors());
    }

    [Fact]
    public void Scripts_reach_only_the_types_that_are_allowed()
    {
        // The List entry is refused for its type argument, as List itself can be used: the last
        // check defines one of Demo.Calc.
        string[] types =
        [
            "System.Diagnostics.Process", "System.IO.File", "System.Type", "System.Collections.Generic.List<System.IO.FileInfo>", "Morvek.Base.FileUtils",
        ];
        foreach (string type in types)
        {
            Assert.Equal("nil", Eval($"(LuaTinker.DefineClass('{type}'))"));
            Assert.Equal(2, TakeErrors().Length);
        }
        // A type that came out of a method cannot be bound by hand either.
        lua_pushobject(typeof(System.IO.File));
        // The script makes its own table with a Type object as __ctype and registers members on it
        // without DefineClass. The rule on types has to hold on this way too, so Exists stays nil.
        Run("t = { __ctype = file } LuaTinker.RegSMethod(t, 'bool Exists(string)') LuaTinker.RegSField(t, 'x')");
        Assert.Equal("nil", Eval("t.Exists"));
        Assert.Equal("table", Eval("type(LuaTinker.DefineClass('System.Collections.Generic.List<Demo.Calc>', 'CalcList'))"));

        void lua_pushobject(object o)
        {
            // lua_setglobal pops the pushed object, so the stack is left as it was.
            LuaTinker.lua_pushobject(L, o);
            lua_setglobal(L, "file");
        }
    }

    [Fact]
    public void Classes_are_found_by_name_and_alias()
    {
        Run("""
            LuaTinker.DefineClass('Demo.Calc', 'C'):ctor()
            LuaTinker.DefineClass('Demo.Root')
            """);
        // Gives the number of results followed by the first one: 2true for a known class, 2false
        // for an unknown name, and 1false for an argument that is no string.
        string Defined(string name) => Eval($"select('#', LuaTinker.IsClassDefined({name})) .. tostring((LuaTinker.IsClassDefined({name})))");
        Assert.Equal("2true 2true 2false 2false 1false",
            string.Join(' ', Defined("'Demo.Root'"), Defined("'Demo.C'"), Defined("'C'"), Defined("'Demo.Middle'"), Defined("{}")));
        Assert.Equal("true", Eval("rawequal(LuaTinker.Using('Demo'), Demo)"));
        // Short names are found once Using has opened their namespace; before that, 'C' gave
        // false.
        Assert.Equal("2true 2true", Defined("'C'") + " " + Defined("'Root'"));
        // The metatable keeps the class's full name even when the object is made through the
        // alias.
        Assert.Equal("Demo.Calc", Eval("getmetatable(Demo.C.new()).__fullname"));
        // Two entries, as Calc and Root are the classes defined so far.
        Assert.Equal("2", Eval($"#LuaTinker.ListAllCachedType()['{typeof(Calc).Assembly.FullName}']"));

        // One class's alias can be another one's own name, in another namespace or, when that is defined later, in the same one.
        Run("LuaTinker.DefineClass('System.Object') LuaTinker.DefineClass('Demo.Calc', 'Object')");
        Run("LuaTinker.DefineClass('Demo.Calc', 'Middle') LuaTinker.DefineClass('Demo.Middle')");
        Assert.Equal("2true 2true 2true", string.Join(' ', Defined("'System.Object'"), Defined("'Demo.Object'"), Defined("'Demo.Middle'")));
        // Calc's alias Demo.Object must not take the place of the class whose own name is Object.
        Assert.Equal("true", Eval("rawequal(LuaTinker.GetClassMetaTable('System.Object'), System.Object)"));

        // This empties the list of types, but classes that are already defined keep working.
        Run("LuaTinker.ClearHostTypeCache()");
        Assert.Equal("nil", Eval("(LuaTinker.ListAllCachedType())"));
        Assert.Equal("userdata", Eval("type(Demo.C.new())"));
    }

    [Fact]
    public void Enums_and_values_can_be_used()
    {
        Run("""
            LuaTinker.DefineEnum('Demo.Mood', 'Mood')
            LuaTinker.DefineClass('Demo.Spot'):ctor('int'):field('X'):method('Move')
            s = Demo.Spot.new_1(3)
            s:Move(2)
            s.X = s.X * 2
            """);
        // X starts as 3, Move(2) makes it 5 and doubling makes it 10, so methods and field writes
        // act on the value the script holds, not on a copy of it.
        Assert.Equal("7 10", Eval("Demo.Mood.Wild .. ' ' .. s.X"));
        Run("Demo.Mood = nil LuaTinker.DefineEnum('Demo.Mood')");
        // Without an alias, the enum is found in Demo under its short name and under its full
        // name.
        Assert.Equal("7 7", Eval("Demo.Mood.Wild .. ' ' .. Demo['Demo.Mood'].Wild"));

        // Each read gives a copy, and so does each write.
        Run("""
            LuaTinker.DefineClass('Demo.Calc'):ctor():field('Place'):field('Any'):field('Id')
            o = Demo.Calc.new()
            start, now = o.Place, o.Place
            same = start == now
            now.X = 10
            o.Any = now
            now.X, o.Id = 20, 9007199254740991
            """);
        // start and now are equal copies, so changing now.X leaves start.X and o.Place.X at 0.
        // o.Any took its copy while X was 10 and does not follow the change to 20. Id is 2^53 - 1,
        // which a double holds exactly; the text shows it rounded to fourteen digits.
        Assert.Equal("true 0 0 10 9.007199254741e+15", Eval("table.concat({ tostring(same), start.X, o.Place.X, o.Any.X, o.Id }, ' ')"));
        Assert.Empty(TakeErrors());
    }

    /// <summary>
    /// Lists serve to build arrays: the script fills Names and Keys, and ToArray gives the string[]
    /// and Keyframe[] that GetMask and the curve's constructor take. The alias of a generic class
    /// stands in that class's namespace, hence System.Collections.Generic.Names.
    /// </summary>
    [Fact]
    public void Scripts_make_objects_of_the_engine()
    {
        Run("""
            LuaTinker.DefineClass('Engine.GameObject'):ctor():ctor('string'):prop('string name')
            LuaTinker.DefineClass('System.Collections.Generic.List<System.String>', 'Names'):ctor():method('Add'):method('ToArray')
            LuaTinker.DefineClass('System.Collections.Generic.List<Engine.Keyframe>', 'Keys'):ctor():method('Add'):method('ToArray')
            LuaTinker.DefineClass('Engine.Keyframe'):ctor('float, float, float, float')
            LuaTinker.DefineClass('Engine.AnimationCurve'):ctor('Engine.Keyframe[]'):method('float Evaluate(float)')
            LuaTinker.DefineClass('Engine.LayerMask'):smethod('int GetMask(string[])')
            names, keys = System.Collections.Generic.Names.new(), System.Collections.Generic.Keys.new()
            names:Add('Default') names:Add('UI')
            keys:Add(Engine.Keyframe.new_4(0, 3, 0, 0)) keys:Add(Engine.Keyframe.new_4(1, 3, 0, 0))
            """);
        Assert.Equal("New GameObject torch", Eval("Engine.GameObject.new().name .. ' ' .. Engine.GameObject.new_1('torch').name"));
        // 33 is 1 + 32, one bit for each of the two layers. Both keys have the value 3 with flat
        // tangents, so the curve is 3 halfway between them too.
        Assert.Equal("33 3", Eval("Engine.LayerMask.GetMask(names:ToArray()) .. ' ' .. Engine.AnimationCurve.new_1(keys:ToArray()):Evaluate(0.5)"));
        Assert.Empty(TakeErrors());
    }

    /// <summary>
    /// A row has a call, the start of its result and the log entries joined by '|'. A constructor
    /// that cannot be bound gives false; a class, enum, field, property or method gives nil. A
    /// wrong base or EndDefine still gives a table. Wrong arguments for an existing constructor or
    /// method log nothing at this point.
    /// </summary>
    public static TheoryData<string, string, string> Refusals => new()
    {
        { "LuaTinker.DefineClass('System.IO.File')", "nil", "Scripts may not use the class System.IO.File|Define class failed! System.IO.File" },
        { "LuaTinker.DefineClass('Demo.None')", "nil", "class type not found: Demo.None|Define class failed! Demo.None" },
        { "LuaTinker.DefineEnum('Demo.Calc')", "nil", "enum type not found: Demo.Calc" },
        { "c:ctor('int, Demo.None')", "false", "" },
        { "c:ctor('int')", "false", "" },
        { "c:field('string Factor')", "nil", "There is no such field: Factor with type string in Demo.Calc" },
        { "c:prop('Factor')", "nil", "There is no such property: Factor in Demo.Calc" },
        { "c:method('int Nope(int)')", "nil", "There is no such method: int Nope(int) in Demo.Calc" },
        { "c:method('int Add(float, float)')", "nil", "" },
        {
            "LuaTinker.DefineClass('Engine.GameObject'):method('AddComponent<Engine.IngameConsole>()')", "nil",
            "Scripts may not use the class Engine.IngameConsole, as they would with AddComponent<Engine.IngameConsole>()"
        },
        { "LuaTinker.DefineClass('Engine.GameObject'):method('AddComponent<Engine.Light>()')", "table", "" },
        { "c.EndDefine({})", "table", "Invalid metatable|Invalid EndDefine call!" },
        { "c:base(5)", "table", "Invalid Argument: 5 !" },
        { "c:base('Demo.Middle')", "table", "No script has defined the class 'Demo.Middle' yet, so it is no base of Demo.Calc." },
    };

    [Theory, MemberData(nameof(Refusals))]
    public void What_cannot_be_bound_is_reported(string call, string expected, string logged)
    {
        // The rows call members of the global c, so it has to be defined first.
        Run("c = LuaTinker.DefineClass('Demo.Calc')");
        // A table prints with its address, which differs from run to run, so just the start is
        // compared.
        Assert.StartsWith(expected, Eval($"({call})"));
        Assert.Equal(logged, string.Join('|', TakeErrors()));
    }
}
