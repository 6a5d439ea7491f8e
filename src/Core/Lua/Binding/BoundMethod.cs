using System.Reflection;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>A method or constructor that scripts can call. Its code is made at the first call, as scripts register more than they use.</summary>
sealed class BoundMethod(MethodBase method)
{
    readonly bool _hasTarget = !method.IsStatic && !method.IsConstructor;
    readonly int _results = method is MethodInfo info && info.ReturnType == typeof(void) ? 0 : 1;
    MemberCall? _call;

    internal string Name => method.Name;
    internal string Operation => method.IsConstructor ? "InvokeConstructor" : method.IsStatic ? "InvokeStaticMethod" : "InvokeInstanceMethod";

    /// <summary>Gives the number of results. Without an object that is nil.</summary>
    internal int Invoke(nint L)
    {
        object? target = null;
        if (_hasTarget && ((target = LuaTinker.lua_toobject(L, 1)) == null || target.Equals(null))) lua_pushnil(L);
        else (_call ??= MemberCompiler.Method(method, _hasTarget ? 2 : 1))(L, target);
        return _results;
    }
}
