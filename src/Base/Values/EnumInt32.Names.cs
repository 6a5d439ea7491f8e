using System;
using System.Text;

namespace Morvek.Base;

partial struct EnumInt32<T>
{
    static EnumHelper.EnumValues? s_cache;

    static EnumHelper.EnumValues Names => s_cache ??= EnumHelper.GetCache(typeof(T)) ?? throw new InvalidOperationException($"{typeof(T)} is no enumeration");

    public override readonly string ToString() => ToString(ToEnum());

    /// <summary>The name of the value; for a value without one, the names of its flags or its number.</summary>
    public static string ToString(T v) => Names._infoLUT.TryGetValue(ToInt32(v), out EnumValue known) ? known.name! : v!.ToString()!;

    public static object ToBoxed(T v) => Names._infoLUT.TryGetValue(ToInt32(v), out EnumValue known) ? known.boxed! : v!;

    /// <summary>The kind 0 finds an exact name by look-up first.</summary>
    public static bool TryParse(string s, out T value, StringComparison comparisonType)
    {
        if (comparisonType == StringComparison.CurrentCulture && Names._name2ValueIndexLUT.TryGetValue(s, out int index))
        {
            value = ToEnum(Names._values[index].value);
            return true;
        }
        foreach (EnumValue known in Names._values)
        {
            if (known.name == null || !known.name.Equals(s, comparisonType)) continue;
            value = ToEnum(known.value);
            return true;
        }
        value = ToEnum(0);
        return false;
    }

    public static TArrayView<EnumValue> GetDefines() => Names._values;

    /// <summary>Calls the function with each value until it answers false, and tells how often it answered true. A failing call counts as none.</summary>
    public static int ForeachDefined(Func<T, bool>? func)
    {
        if (func == null) return 0;
        int accepted = 0;
        foreach (EnumValue known in Names._values)
        {
            try
            {
                if (!func(ToEnum(known.value))) break;
                accepted++;
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
            }
        }
        return accepted;
    }

    public static string DumpDefines()
    {
        var text = new StringBuilder();
        text.AppendLine($"enum {Utils.GetTypeName(typeof(T))} {{");
        foreach (EnumValue known in Names._values) text.AppendLine($"\t{known.name} = {known.value},");
        return text.AppendLine("}").ToString();
    }
}
