using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Morvek.Base;

/// <summary>
/// The number of a type in this process: the place of its facts in the low 28 bits and, for an enumeration, the size class
/// of its integer in the next three and its sign in the highest.
/// </summary>
public readonly struct TypeID : IEquatable<TypeID>, IComparable<TypeID>
{
    internal const int IndexMask = 0x0FFFFFFF;
    internal const int SignedEnum = int.MinValue;

    readonly int value;

    internal TypeID(int value) => this.value = value;

    public bool IsEnum => SizeClass != 0;

    int SizeClass => value >> 28 & 7;

    public TypeCode GetEnumUnderlyingTypeCode() => (SizeClass, value < 0) switch
    {
        (1, false) => TypeCode.Byte,
        (1, true) => TypeCode.SByte,
        (2, false) => TypeCode.UInt16,
        (2, true) => TypeCode.Int16,
        (3, false) => TypeCode.UInt32,
        (3, true) => TypeCode.Int32,
        (4, false) => TypeCode.UInt64,
        (4, true) => TypeCode.Int64,
        _ => TypeCode.Empty,
    };

    /// <summary>The bits that an enumeration over this integer adds to its index.</summary>
    internal static int EnumBits(TypeCode underlying) => underlying switch
    {
        TypeCode.SByte => 1 << 28 | SignedEnum,
        TypeCode.Int16 => 2 << 28 | SignedEnum,
        TypeCode.Int32 => 3 << 28 | SignedEnum,
        TypeCode.Int64 => 4 << 28 | SignedEnum,
        TypeCode.UInt16 => 2 << 28,
        TypeCode.UInt32 => 3 << 28,
        TypeCode.UInt64 => 4 << 28,
        _ => 1 << 28,
    };

    public Type? ToType() => TypeIDDatabase.ToType(value);

    public static explicit operator int(TypeID id) => id.value;

    public bool Equals(TypeID other) => value == other.value;
    public override bool Equals(object? other) => other is TypeID id && value == id.value;
    public override int GetHashCode() => value;
    public int CompareTo(TypeID other) => value.CompareTo(other.value);

    /// <summary>How values of a type lie in memory: it decides how a dynamic value carries them.</summary>
    public struct Info
    {
        public bool IsValueType;
        public bool IsBlittable;
        /// <summary>Holds no reference at any depth.</summary>
        public bool IsUnmanaged;
        public bool IsEnum;
        /// <summary>Bytes of an unmanaged type, else 0.</summary>
        public int Size;
        /// <summary>Bytes of the type as native code gets it; 0 for enumerations and where there is no such form.</summary>
        public int MarshalSize;
        public bool IsRefable;
        public TypeID ID;
        public Type? Type;

        public static Info Ctor<T>(SValue.DataType type) => Ctor<T>((int)type);

        public static Info Ctor<T>(int typeId)
        {
            Type type = typeof(T);
            bool unmanaged = !RuntimeHelpers.IsReferenceOrContainsReferences<T>();
            return new Info
            {
                Type = type,
                ID = new TypeID(typeId),
                IsValueType = type.IsValueType,
                IsEnum = type.IsEnum,
                IsBlittable = unmanaged && IsPinnable<T>(),
                IsUnmanaged = unmanaged,
                Size = unmanaged ? SysUnsafe.SizeOf<T>() : 0,
                // Asked for the usual class, the platform would throw.
                MarshalSize = type.IsEnum || type.IsAutoLayout ? 0 : NativeSize<T>(),
                IsRefable = typeof(IRefable).IsAssignableFrom(type),
            };
        }

        /// <summary>The platform pins exactly what native code can read in place.</summary>
        static bool IsPinnable<T>()
        {
            try
            {
                GCHandle.Alloc(default(T), GCHandleType.Pinned).Free();
                return true;
            }
            catch (ArgumentException)
            {
                return false;
            }
        }

        static int NativeSize<T>()
        {
            try
            {
                return Marshal.SizeOf<T>();
            }
            catch (ArgumentException)
            {
                return 0;
            }
        }
    }
}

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
