using System;
using System.Reflection;
using System.Reflection.Emit;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// Finds out where the fields of a type lie behind the start of an object's data. The place is the same for every instance,
/// so reading and writing a field costs an addition instead of a reflection call.
/// </summary>
static class FieldOffsets
{
    sealed class AnyObject
    {
        internal byte First = 0;
    }

    static readonly FieldInfo s_first = typeof(AnyObject).GetField(nameof(AnyObject.First), BindingFlags.Instance | BindingFlags.NonPublic)!;

    /// <summary>Start of the data of an object or of a boxed value.</summary>
    internal static ref byte Data(object target) => ref Unsafe.As<AnyObject>(target).First;

    internal static int[] Measure(Type type, ReadOnlySpan<FieldInfo> fields)
    {
        int[] offsets = new int[fields.Length];
        if (fields.IsEmpty) return offsets;
        // Reflection gives no reference into an object; generated code that names the field does.
        Type[] arguments = [typeof(object), typeof(int[])];
        var method = new DynamicMethod($"Offsets of {type.Name}", typeof(void), arguments, typeof(FieldOffsets).Module, skipVisibility: true);
        ILGenerator code = method.GetILGenerator();
        for (int i = 0; i < fields.Length; i++)
        {
            code.Emit(OpCodes.Ldarg_1);
            code.Emit(OpCodes.Ldc_I4, i);
            code.Emit(OpCodes.Ldarg_0);
            if (type.IsValueType) code.Emit(OpCodes.Unbox, type);
            code.Emit(OpCodes.Ldflda, fields[i]);
            code.Emit(OpCodes.Ldarg_0);
            code.Emit(OpCodes.Ldflda, s_first);
            code.Emit(OpCodes.Sub);
            code.Emit(OpCodes.Conv_I4);
            code.Emit(OpCodes.Stelem_I4);
        }
        code.Emit(OpCodes.Ret);
        method.Invoke(null, [RuntimeHelpers.GetUninitializedObject(type), offsets]);
        return offsets;
    }
}
