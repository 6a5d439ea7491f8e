/*
 * Checks how Lua scripts write and read messages that they describe by tables. The constructor
 * starts Lua and replaces the function that sends bytes, so a frame ends up as hex in _sent and
 * not on a line. The theory compares a script's answer and the bytes it sent; the other test
 * compares the errors logged for values that do not fit. The replaced function is static, so
 * Dispose has to put it back.
 */
using System;
using Launcher;
using NativeLua;
using Network;

namespace Game.Tests.Network;

public sealed class LuaNetProtoTests : IDisposable
{
    readonly Func<byte[], int, bool, bool>? _send;
    string _sent = "";

    public LuaNetProtoTests()
    {
        TestHost.Get();
        LuaStarter.Initialize();
        LuaNetProto.Initialize();
        _send = LuaNetProto.Glue.Networker.SendBytes;
        // The answer is isMasked, so a script that gets true has also asked for masking. The hex
        // is made during the call and covers length bytes of the array.
        LuaNetProto.Glue.Networker.SendBytes = (bytes, length, isMasked) =>
        {
            _sent = Convert.ToHexString(bytes, 0, length);
            return isMasked;
        };
    }

    public void Dispose() => LuaNetProto.Glue.Networker.SendBytes = _send;

    /// <summary>
    /// The part after the field names has one sign per field; $ before a name makes a list with a
    /// two-byte count. In the first row u writes 258 as 02 01, t takes four bytes and w one. The
    /// signs 1 and a point to the descriptions at 1 and 10 in the table. The frame has 7 + 13 = 20
    /// bytes, hex 14, and its seventh byte, 09, is the low byte of the body's sum, 409. A
    /// description that contains itself must end in an error that pcall can catch.
    /// </summary>
    [Theory]
    [InlineData("return LuaNetProto.SendRawMessage({fields='a,$b,c,utw'}, {a=258,b={1,-1},c=7}, 300)", "true", "140000002C010902010200010000 00FFFFFFFF07")]
    [InlineData("return LuaNetProto.SendRawMessage({fields='a,u'}, 5, 300)", "false", "")]
    [InlineData("return LuaNetProto.SendRawMessage({fields='a,u,'}, {a=1}, 1)", "true", "090000000100010100")]
    [InlineData("local s = {fields='n,x,$l,y,n1aq', {fields='v,$w,op'}, [10]={fields='z,y'}}; local c = LuaNetProto.Create(s); "
        + "return c.n .. c.x.v .. #c.x.w .. #c.l .. c.y", "0000", "")]
    [InlineData("local s = {fields='n,x,$l,y,n1aq', {fields='v,$w,op'}, [10]={fields='z,y'}}; LuaNetProto.BeginWrite(); "
        + "LuaNetProto.Serialize(s, {n='é', x={v=0.5,w={2,3}}, l={{z=true},{}}, y=2^40}); LuaNetProto.BeginRead();"
        + "local r = LuaNetProto.Deserialize(s); return r.n .. r.x.v .. #r.x.w .. r.x.w[2] .. tostring(r.l[1].z) .. tostring(r.l[2].z) .. r.y",
        "é0.523truefalse1099511627776", "")]
    [InlineData("LuaNetProto.EndWrite(); LuaNetProto.EndRead(); local r = LuaNetProto.Deserialize({fields='a,b,un'}); "
        + "return tostring(LuaNetProto.Serialize({fields='a,u'}, {})) .. tostring(r.a)", "falsenil", "")]
    [InlineData("LuaNetProto.BeginWrite(); local s, big = {fields='a,n'}, string.rep('x', 41000); return LuaNetProto.Serialize(s, {a=big})", "false", "")]
    [InlineData("return LuaNetProto.SendRawMessage({fields='a,u'}, {a=1})", "false", "")]
    [InlineData("return LuaNetProto.Deserialize(5)", "5", "")]
    [InlineData("local s = {fields='x,1'} s[1] = s; return pcall(LuaNetProto.Create, s)", "false", "")]
    [InlineData("local s = {fields='x,1'} s[1] = s; LuaNetProto.BeginRead(); return pcall(LuaNetProto.Deserialize, s)", "false", "")]
    [InlineData("local s = {fields='x,1'} s[1] = s; LuaNetProto.BeginWrite(); return pcall(LuaNetProto.Serialize, s, {})", "false", "")]
    public void Scripts_describe_messages_by_tables(string script, string answer, string sent)
    {
        nint L = LuaTasker.GetLuaMainThread();
        // The stack belongs to Lua's main thread, which others use too, so its height is restored
        // at the end.
        int top = LuaDLL.lua_gettop(L);
        // After a failure the top of the stack holds the error, after success the answer.
        Assert.True(LuaDLL.luaL_dostring(L, $"local function f() {script} end return tostring(f())") == 0, LuaDLL.lua_tostring(L, -1));
        Assert.Equal((answer, sent.Replace(" ", "")), (LuaDLL.lua_tostring(L, -1), _sent));
        LuaDLL.lua_settop(L, top);
    }

    [Fact]
    public void A_value_of_a_script_that_would_arrive_as_something_else_is_told()
    {
        using var log = new LogNotes();
        // The first line of sends has six values that do not fit. The second has values that do,
        // such as '7' for a number, 0 for a boolean, and nil. The last two calls send lists: one
        // is no table, the other has a boolean as its second entry.
        const string Script = """
            local function send(type, value) LuaNetProto.SendRawMessage({fields = 'a,' .. type, {fields = 'b,t'}}, {a = value}, 300) end
            send('t', 'seven') send('t', 99999999999) send('t', 7.6) send('w', -1) send('n', {}) send('1', 5)
            send('t', '7') send('n', 7) send('y', 0) send('x', -128) send('q', '0') send('p', 0.5) send('1', {b = 1}) send('1', nil) send('t', nil)
            LuaNetProto.SendRawMessage({fields = '$a,t'}, {a = 5}, 300)
            LuaNetProto.SendRawMessage({fields = '$a,t'}, {a = {1, false}}, 300)
            """;
        Assert.Equal(0, LuaDLL.luaL_dostring(LuaTasker.GetLuaMainThread(), Script));
        // Six errors from single values and two from the lists, in the order of the script.
        string[] given = ["a string", "the number 99999999999", "the number 7.6", "the number -1", "a table", "the number 5", "the number 5", "a boolean"];
        Assert.Equal(given, Array.ConvertAll(log.TakeErrors(), static error => error["A script sends ".Length..error.IndexOf(" in the field 'a'")]));
    }
}
