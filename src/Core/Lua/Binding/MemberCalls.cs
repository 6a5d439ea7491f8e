using System;
using System.Linq;
using System.Reflection;
using System.Runtime.InteropServices;
using static NativeLua.LuaDLL;
using static NativeLua.LuaTinker;

namespace NativeLua;

/// <summary>What the library calls when a script uses a member, with the handle of that member.</summary>
static unsafe class MemberCalls
{
    internal static void ServeObjects() => LuaDLL.ServeObjects(&GetMember, &SetMember, &InvokeMember, &ReportMissingMember, &ObjectCache.__gc);

    // Functions that native code calls are compiled once and never optimised again. So they only call others, which get faster with their use.
    [UnmanagedCallersOnly]
    static int GetMember(nint L, nint handle) => Get(L, handle);

    [UnmanagedCallersOnly]
    static int SetMember(nint L, nint handle) => Set(L, handle);

    [UnmanagedCallersOnly]
    static int InvokeMember(nint L, nint handle) => Invoke(L, handle);

    static int Get(nint L, nint handle)
    {
        APICrossCounter.lua2host_call++;
        try
        {
            // What is no member is a value that the script has put there: it lies on top of the stack already.
            if (HostHandles.FindOwned(handle, out _) is MemberBase member) member.Get(L);
            return 1;
        }
        catch (Exception e)
        {
            return Fail(L, e);
        }
    }

    static int Set(nint L, nint handle)
    {
        APICrossCounter.lua2host_call++;
        try
        {
            if (HostHandles.FindOwned(handle, out _) is MemberBase member) member.Set(L);
            return 0;
        }
        catch (Exception e)
        {
            return Fail(L, e);
        }
    }

    static int Invoke(nint L, nint handle)
    {
        APICrossCounter.lua2host_call++;
        var method = HostHandles.FindOwned(handle, out _) as BoundMethod;
        try
        {
            if (method != null) return method.Invoke(L);
            LogError("InvokeInstanceMethod: ??");
            return 0;
        }
        catch (Exception e)
        {
            int result = Fail(L, e);
            if (result == 0) LogError("{0}: {1}", method!.Operation, method.Name);
            return result;
        }
    }

    [UnmanagedCallersOnly]
    static int ReportMissingMember(nint L)
    {
        try
        {
            RawGetField(L, lua_upvalueindex(1), "__fullname");
            string type = lua_tostring(L, -1), name = luaL_tolstring(L, 2, out _);
            LuaErrors.Report($"{LuaDiagnostics.Place(L)}{type} has no '{name}'{Advice(ClassTables.ReadClassType(L, lua_upvalueindex(1)), name)}");
            lua_settop(L, 2);
            return 0;
        }
        catch (Exception e)
        {
            return Fail(L, e);
        }
    }

    /// <summary>How a script gets the member, if the class has it at all. One name can stand for several methods.</summary>
    static string Advice(Type? type, string name)
    {
        MemberInfo[] members = type?.GetMember(name) ?? [];
        if (members.Length == 0) return "";
        string methods = string.Join(", ", members.OfType<MethodInfo>().Where(static method => !method.IsGenericMethod).Select(Signature));
        return "; name it in Types.lua" + (members.Length > 1 ? $" as one of {methods}" : "");
    }

    /// <summary>As scripts write it. Without a return type in front, a blank would end one.</summary>
    static string Signature(MethodInfo method) =>
        $"{method.Name}({string.Join(',', method.GetParameters().Select(static given => given.ParameterType.FullName))})";

    /// <summary>An error of Lua goes on to the script. Any other exception is logged, and the script gets no result.</summary>
    static int Fail(nint L, Exception e)
    {
        if (e is LuaException) return LuaCallbacks.Raise(L, e);
        LuaErrors.Report(LuaDiagnostics.Place(L) + e);
        return 0;
    }
}
