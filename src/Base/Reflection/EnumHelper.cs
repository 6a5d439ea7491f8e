using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>The names and values of enumerations, listed once per type. Any thread.</summary>
public static class EnumHelper
{
    internal sealed class EnumValues
    {
        public readonly Dictionary<long, EnumValue> _infoLUT = [];
        public readonly Dictionary<string, int> _name2ValueIndexLUT = [];
        public readonly EnumValue[] _values;

        public EnumValues(Type type)
        {
            string[] names = Enum.GetNames(type);
            Array boxed = Enum.GetValues(type);
            _values = new EnumValue[names.Length];
            for (int i = 0; i < names.Length; i++)
            {
                object value = boxed.GetValue(i)!;
                // They are in ascending order: from the first one that is too large on, places stay empty.
                if (Type.GetTypeCode(type) == TypeCode.UInt64 && Convert.ToUInt64(value) > long.MaxValue) break;
                _values[i] = new EnumValue { index = i, boxed = value, name = names[i], value = Convert.ToInt64(value) };
                _name2ValueIndexLUT[names[i]] = i;
                if (!_infoLUT.TryGetValue(_values[i].value, out EnumValue known) || IsObsolete(type, known.name!)) _infoLUT[_values[i].value] = _values[i];
            }
        }

        static bool IsObsolete(Type type, string name) => type.GetField(name)!.IsDefined(typeof(ObsoleteAttribute), false);
    }

    static readonly Dictionary<Type, EnumValues> s_enumValueCache = [];

    internal static EnumValues? GetCache(Type? t)
    {
        if (t is not { IsEnum: true }) return null;
        lock (s_enumValueCache)
        {
            if (!s_enumValueCache.TryGetValue(t, out EnumValues? values)) s_enumValueCache.Add(t, values = new EnumValues(t));
            return values;
        }
    }

    /// <summary>All names in ascending order of their values, negative ones last; empty for other types.</summary>
    public static TArrayView<EnumValue> GetValues(Type? t) => GetCache(t) is { } values ? values._values : TArrayView<EnumValue>.Empty;
}
