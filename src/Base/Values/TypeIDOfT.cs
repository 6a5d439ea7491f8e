namespace Morvek.Base;

/// <summary>The id and the facts of one type, worked out when the type is first asked about.</summary>
public static class TypeID<T>
{
    public static readonly TypeID.Info Info = TypeIDDatabase.Enter<T>();
    public static readonly bool IsValueType = Info.IsValueType;
    public static readonly bool IsBlittable = Info.IsBlittable;
    public static readonly bool IsUnmanaged = Info.IsUnmanaged;
    public static readonly bool IsEnum = Info.IsEnum;
    public static readonly int Size = Info.Size;
    public static readonly int MarshalSize = Info.MarshalSize;
    public static readonly bool IsRefable = Info.IsRefable;
    public static readonly TypeID ID = Info.ID;
}
