using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>The numbers of all types that dynamic values have carried so far. Any thread; nothing is ever removed.</summary>
public static class TypeIDDatabase
{
    const int FirstGenerated = 30;

    static readonly Dictionary<Type, int> s_type2Id = [];
    /// <summary>One longer than the ids handed out: the last entry is the empty place of the next one.</summary>
    static readonly List<TypeID.Info> s_id2Type = [];
    static int s_idGen = FirstGenerated;

    static TypeIDDatabase()
    {
        ListExtra.Resize(s_id2Type, FirstGenerated + 1);
        BuiltIn<bool>(SValue.DataType.Boolean);
        BuiltIn<char>(SValue.DataType.Char);
        BuiltIn<sbyte>(SValue.DataType.SByte);
        BuiltIn<byte>(SValue.DataType.Byte);
        BuiltIn<short>(SValue.DataType.Int16);
        BuiltIn<ushort>(SValue.DataType.UInt16);
        BuiltIn<int>(SValue.DataType.Int32);
        BuiltIn<uint>(SValue.DataType.UInt32);
        BuiltIn<long>(SValue.DataType.Int64);
        BuiltIn<ulong>(SValue.DataType.UInt64);
        BuiltIn<nint>(SValue.DataType.IntPtr);
        BuiltIn<nuint>(SValue.DataType.UIntPtr);
        BuiltIn<Color32>(SValue.DataType.Color32);
        BuiltIn<Vector2Int>(SValue.DataType.Vector2Int);
        BuiltIn<Vector3Int>(SValue.DataType.Vector3Int);
        BuiltIn<Vector4Int>(SValue.DataType.Vector4Int);
        BuiltIn<float>(SValue.DataType.Single);
        BuiltIn<Vector2>(SValue.DataType.Vector2);
        BuiltIn<Vector3>(SValue.DataType.Vector3);
        BuiltIn<Vector4>(SValue.DataType.Vector4);
        BuiltIn<Quaternion>(SValue.DataType.Quaternion);
        BuiltIn<Color>(SValue.DataType.Color);
        BuiltIn<double>(SValue.DataType.Double);
        BuiltIn<decimal>(SValue.DataType.Decimal);
        BuiltIn<object>(SValue.DataType.Object);
        BuiltIn<string>(SValue.DataType.String);
        BuiltIn<Dataset>(SValue.DataType.Dataset);
        BuiltIn<EngineObject>(SValue.DataType.EngineObject);
    }

    static void BuiltIn<T>(SValue.DataType kind)
    {
        s_type2Id.Add(typeof(T), (int)kind);
        s_id2Type[(int)kind] = TypeID.Info.Ctor<T>(kind);
    }

    public static int GetID<T>() => (int)TypeID<T>.ID;

    public static bool TryGetID(Type type, out int id)
    {
        lock (s_type2Id) return s_type2Id.TryGetValue(type, out id);
    }

    public static Type? ToType(int id) => ToTypeInfo(id)?.Type;

    /// <summary>The facts of an id that was handed out; the bits of an enumeration do not matter.</summary>
    public static TypeID.Info? ToTypeInfo(int id)
    {
        int index = id & TypeID.IndexMask;
        lock (s_id2Type) return index > 0 && index < s_id2Type.Count - 1 ? s_id2Type[index] : null;
    }

    /// <summary>The facts of a type, which gets its id here when it has none.</summary>
    internal static TypeID.Info Enter<T>()
    {
        TryGetID(typeof(T), out int id);
        TypeID.Info info = TypeID.Info.Ctor<T>(id);
        info.ID = new TypeID(Register(ref info));
        return info;
    }

    /// <summary>
    /// Enters a type into both tables. The id is drawn inside the lock: drawn before it, two threads could give two types
    /// the same one, and a value of the one would be read as the other.
    /// </summary>
    internal static int Register(ref TypeID.Info info)
    {
        Type type = info.Type!;
        lock (s_type2Id)
        {
            if (s_type2Id.TryGetValue(type, out int known)) return known;
            int id = GenId();
            if (type.IsEnum) id |= TypeID.EnumBits(Type.GetTypeCode(type.GetEnumUnderlyingType()));
            s_type2Id.Add(type, id);
            lock (s_id2Type)
            {
                info.ID = new TypeID(id);
                s_id2Type[id & TypeID.IndexMask] = info;
                s_id2Type.Add(default);
            }
            return id;
        }
    }

    static int GenId()
    {
        int id = s_idGen;
        s_idGen = (id + 1) & TypeID.IndexMask;
        return id;
    }
}
