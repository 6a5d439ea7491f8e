using System.Reflection;

namespace NativeLua;

/// <summary>A method or constructor that scripts can call. Its code is made at the first call, as scripts register more than they use.</summary>
sealed class BoundMethod(MethodBase method)
{
    readonly int _firstArgument = method.IsStatic || method.IsConstructor ? 1 : 2;
    MemberCall? _call;

    internal string Name => method.Name;
    internal int Results { get; } = method is MethodInfo info && info.ReturnType == typeof(void) ? 0 : 1;
    internal bool IsConstructor => method.IsConstructor;

    internal void Invoke(nint L, object? target) => (_call ??= MemberCompiler.Method(method, _firstArgument))(L, target);
}
