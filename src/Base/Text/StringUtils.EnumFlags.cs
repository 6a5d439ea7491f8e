/*
 * Turns a flags value into readable text by matching its bits against the enum's cached members,
 * using a pooled builder that is returned even when formatting throws.
 */
using System;
using System.Linq;
using System.Text;

namespace Morvek.Base;

partial class StringUtils
{
    /// <summary>The names of the single bits that are set, and their masks when asked for; "None" without any.</summary>
    public static string EnumFlagsToString<T>(T value, bool withMaskValues)
    {
        Type? type = value?.GetType();
        // Null and values that are no enum give an empty text, not "None".
        if (type is not { IsEnum: true }) return "";
        StringBuilder? sb = AllocateStringBuilder();
        try
        {
            return _EnumFlagsToStringInternal(Unsafe.serialize_enum_helper<T>._L2E.ToInt64(value), type, withMaskValues, sb);
        }
        finally
        {
            FreeStringBuilder(ref sb);
        }
    }

    static string _EnumFlagsToStringInternal(long _flags, Type type, bool withMaskValues, StringBuilder sb)
    {
        // Zero, negative and combined members are left out, so a combination shows as its single
        // bits.
        EnumValue[] set = [.. EnumHelper.GetCache(type)!._values.Where(flag => flag.value > 0 && long.IsPow2(flag.value) && (flag.value & _flags) != 0)];
        sb.AppendJoin(" | ", set.Select(static flag => flag.name));
        if (sb.Length == 0) sb.Append("None");
        if (_flags == 0 || !withMaskValues) return sb.ToString();
        // Eight digits, or sixteen for 64-bit enums. With A = 1 and B = 4 in an int enum, 5 gives
        // "A | B ( 0x00000001 | 0x00000004 ) = 0x00000005".
        string format = Type.GetTypeCode(type) is TypeCode.Int64 or TypeCode.UInt64 ? "x16" : "x8";
        sb.Append(" ( ").AppendJoin(" | ", set.Select(flag => "0x" + flag.value.ToString(format)));
        // The total comes from the raw value, so bits without a name still show here.
        return sb.Append(" ) = 0x").Append(_flags.ToString(format)).ToString();
    }
}
