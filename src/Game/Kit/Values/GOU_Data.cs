using System;
using Engine;
using Morvek.Base;

namespace GOData;

/// <summary>Gives one value, for actions that branch on it or pass it on.</summary>
public abstract class GOU_Data : Behaviour
{
    /// <summary>Gives the value as a text, whatever its type is.</summary>
    [Stored] bool m_toString;

    public bool toString { get => m_toString; set => m_toString = value; }

    /// <summary>Empty when there is no value; null for one that is no text.</summary>
    public string? stringValue
    {
        get
        {
            SValue value = GetValue();
            return value.HasValue ? value.Get<string>() : "";
        }
    }

    public abstract SValue GetValueData();

    /// <summary>Members of enumerations become their names.</summary>
    public SValue GetValue()
    {
        SValue value = GetValueData();
        if (!m_toString || !value.HasValue) return value;
        Type? type = TypeIDDatabase.ToType((int)value.Type);
        string? text = type is { IsEnum: true } ? NameOf(type, value) : value.Get<string>();
        return SValue.Ctor(text == null ? value.ToString(false) : Decorate(text));
    }

    static string? NameOf(Type type, in SValue value)
    {
        TArrayView<EnumValue> members = EnumHelper.GetValues(type);
        long number = value.GetRawData()._Int64;
        for (int i = 0; i < members.Length; i++)
        {
            if (members[i].value == number) return members[i].name;
        }
        return null;
    }

    string Decorate(string text) => !TryGetComponent(out GOD_DecorateString? decoration) ? text : decoration.type switch
    {
        GOD_DecorateString.Type.ToLower => text.ToLowerInvariant(),
        GOD_DecorateString.Type.ToUpper => text.ToUpperInvariant(),
        _ => text,
    };
}

/// <summary>Says how the values on the same object are written.</summary>
public sealed class GOD_DecorateString : Behaviour
{
    public Type type;

    public enum Type { None = 0, ToLower = 1, ToUpper = 2 }
}
