using System.Runtime.CompilerServices;

namespace NativeLua;

partial class LuaFunctor
{
    /// <summary>
    /// Pushes an argument by its static type; one of a general class by its own type, so that a number or text in it arrives as such.
    /// </summary>
    internal static class _GPush<T>
    {
        internal static void Invoke(nint L, T value)
        {
            // Known when this is compiled: the values that most functions get are pushed without a delegate.
            if (typeof(T) == typeof(int)) LuaDLL.lua_pushinteger(L, Unsafe.As<T, int>(ref value));
            else if (typeof(T) == typeof(float)) LuaDLL.lua_pushnumber(L, Unsafe.As<T, float>(ref value));
            else if (typeof(T) == typeof(double)) LuaDLL.lua_pushnumber(L, Unsafe.As<T, double>(ref value));
            else if (typeof(T) == typeof(bool)) LuaDLL.lua_pushboolean(L, Unsafe.As<T, bool>(ref value));
            else if (LuaTinker.GPush<T>._invoke is { } push) push(L, value);
            else if (!LuaTinker.PushEnum(L, value)) LuaTinker.PushObject(L, value);
        }
    }
}
