using System;
using System.Collections.Generic;
using Morvek.Base;

namespace NativeLua;

partial class LuaTinker
{
    /// <summary>Rules for types that the binding does not know; the first that takes a value decides.</summary>
    public static class Hooks
    {
        /// <summary>True: it has pushed one value.</summary>
        public delegate bool PushObject(nint L, object? value);

        /// <summary>Gets the Lua type and the type that is wanted, if any. A value that is null counts as not handled.</summary>
        public delegate (bool handled, object? value) ReadObject(nint L, int index, int luaType, Type? type);

        public static readonly List<PushObject> FP_PushObject = [];
        public static readonly List<ReadObject> FP_ReadObject = [];

        internal static bool Push(nint L, object? value)
        {
            for (int i = 0; i < FP_PushObject.Count; i++)
            {
                try
                {
                    if (FP_PushObject[i](L, value)) return true;
                }
                catch (Exception e)
                {
                    ULogFile.Shared.instance.LogException(e);
                }
            }
            return false;
        }

        internal static object? Read(nint L, int index, int luaType, Type? type)
        {
            for (int i = 0; i < FP_ReadObject.Count; i++)
            {
                try
                {
                    if (FP_ReadObject[i](L, index, luaType, type) is (true, { } value)) return value;
                }
                catch (Exception e)
                {
                    ULogFile.Shared.instance.LogException(e);
                }
            }
            return null;
        }
    }
}
