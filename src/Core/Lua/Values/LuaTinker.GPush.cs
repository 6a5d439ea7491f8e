/*
 * Chooses how to push a value from its static type T, not from what it holds. Each GPush<T> keeps
 * one delegate, which GPushInit fills in for the listed types when the first GPush<T> is used.
 * Invoke calls that delegate or falls back by the kind of T.
 */
using System;
using static NativeLua.LuaDLL;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>Pushes a value by its static type, without boxing. Other types than the listed ones become userdata.</summary>
    public static class GPush<T>
    {
        /// <summary>
        /// Stays null for a type that GPushInit does not list.
        /// </summary>
        internal static Action<nint, T>? _invoke;

        /// <summary>
        /// Setting a delegate in GPushInit starts this constructor for that type too. On the same
        /// thread DoInit then returns at once, so the circle ends.
        /// </summary>
        static GPush() => GPushInit.DoInit();

        public static void Invoke(nint L, T value)
        {
            // An int held as object has no delegate and goes to lua_pushobject, not to the push
            // for int.
            if (_invoke is { } push) push(L, value);
            else if (typeof(T).IsValueType) PushValue(L, value);
            else lua_pushobject(L, value);
        }
    }

    internal static class GPushInit
    {
        static GPushInit()
        {
            GPush<bool>._invoke = Push;
            GPush<char>._invoke = Push;
            GPush<byte>._invoke = Push;
            GPush<sbyte>._invoke = Push;
            GPush<short>._invoke = Push;
            GPush<ushort>._invoke = Push;
            GPush<int>._invoke = Push;
            GPush<uint>._invoke = Push;
            GPush<long>._invoke = Push;
            GPush<ulong>._invoke = Push;
            GPush<string?>._invoke = Push;
            GPush<float>._invoke = Push;
            GPush<double>._invoke = Push;
            GPush<nint>._invoke = Push;
            GPush<Table>._invoke = Push;
            GPush<lua_CFunction>._invoke = Push;
            GPush<LuaFunctor?>._invoke = Push;
            GPush<LuaTable?>._invoke = Push;
        }

        /// <summary>Has no other effect than the one-time set-up.</summary>
        internal static void DoInit() { }
    }
}
