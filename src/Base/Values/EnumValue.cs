namespace Morvek.Base;

/// <summary>One name of an enumeration.</summary>
public struct EnumValue
{
    public int index;
    /// <summary>Shared by all who need the value as an object.</summary>
    public object? boxed;
    public string? name;
    public long value;
}
