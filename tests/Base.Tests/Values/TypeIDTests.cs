/*
 * Checks the numbers that stand for types: fixed ones for built-in types, and ones given out when
 * a type is first met. TypeIDDatabase maps between number and type, while TypeID<T> keeps the id
 * and the layout facts of one type. The ids must stay distinct even when several threads enter new
 * types together, because values are told apart by them.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Threading;
using Engine;

namespace Morvek.Base.Tests.Values;

public class TypeIDTests
{
    enum Signed;
    enum Bytes : byte;
    enum Wide : long;
    /// <summary>
    /// Nesting this struct in itself yields as many new types as a test needs.
    /// </summary>
    struct Marked<T> { public T Value; }

    [Fact]
    public void Built_in_types_keep_their_numbers()
    {
        Assert.Equal((7, 16, 27), (TypeIDDatabase.GetID<int>(), TypeIDDatabase.GetID<Vector4Int>(), TypeIDDatabase.GetID<Dataset>()));
        // Number 29 has an entry but no type, so ToType answers null for it just as for 0, and
        // ToTypeInfo tells the two cases apart.
        Assert.Equal((typeof(nuint), null, null), (TypeIDDatabase.ToType(12), TypeIDDatabase.ToType(0), TypeIDDatabase.ToType(29)));
        Assert.Equal((true, false), (TypeIDDatabase.ToTypeInfo(29).HasValue, TypeIDDatabase.ToTypeInfo(0x0FFFFFFF).HasValue));
    }

    [Fact]
    public void Enumerations_carry_their_integer_in_the_id()
    {
        // The facts are the underlying type code, whether it is an enumeration, and whether the id
        // is negative. The latter holds for int and long here, but not for byte.
        Assert.Equal((TypeCode.Int32, true, true), Facts<Signed>());
        Assert.Equal((TypeCode.Byte, true, false), Facts<Bytes>());
        Assert.Equal((TypeCode.Int64, true, true), Facts<Wide>());
        Assert.Equal((TypeCode.Empty, false, false), Facts<Marked<int>>());
        // The sign bit alone does not make an id an enumeration.
        Assert.False(new TypeID(int.MinValue).IsEnum);

        static (TypeCode, bool, bool) Facts<T>()
        {
            TypeID id = TypeID<T>.ID;
            Assert.Equal((id, typeof(T)), (TypeID<T>.Info.ID, id.ToType()));
            return (id.GetEnumUnderlyingTypeCode(), id.IsEnum, (int)id < 0);
        }
    }

    [Fact]
    public void Layout_decides_how_a_value_travels()
    {
        Assert.Equal((true, 12, false), (TypeID<Vector3>.IsUnmanaged, TypeID<Vector3>.Size, TypeID<Vector3>.IsRefable));
        // Bounds are two vectors of 12 bytes. A TArray contains a reference, so its size is
        // reported as 0.
        Assert.Equal((24, 0), (TypeID<Bounds>.Size, TypeID<TArray<int>>.Size));
        Assert.Equal((4, 0), (TypeID<Signed>.Size, TypeID<Signed>.MarshalSize));
        Assert.Equal((false, 0, true), (TypeID<Dataset>.IsValueType, TypeID<Dataset>.Size, TypeID<Dataset>.IsRefable));
    }

    [Fact]
    public void Threads_that_meet_new_types_get_different_ids()
    {
        // Each thread enters its own types, all at the same moment; the same id for two of them would mix up their values.
        Type[] arguments = [typeof(sbyte), typeof(short), typeof(int), typeof(long), typeof(float), typeof(double), typeof(char), typeof(Guid)];
        // The barrier holds all threads until the last one has started, which makes their first
        // calls collide.
        using var start = new Barrier(arguments.Length);
        var ids = new List<int>[arguments.Length];
        Thread[] threads = [.. arguments.Select((argument, i) => new Thread(() =>
        {
            ids[i] = [];
            start.SignalAndWait();
            // Every round wraps the type once more: Marked<int>, then Marked<Marked<int>>, up to
            // 50 levels. The chains start from different arguments and so share no type.
            for (Type type = argument; ids[i].Count < 50;)
            {
                type = typeof(Marked<>).MakeGenericType(type);
                ids[i].Add((int)typeof(TypeIDDatabase).GetMethod(nameof(TypeIDDatabase.GetID))!.MakeGenericMethod(type).Invoke(null, null)!);
                Assert.Equal(type, TypeIDDatabase.ToType(ids[i][^1]));
            }
        }))];
        foreach (Thread thread in threads) thread.Start();
        foreach (Thread thread in threads) thread.Join();
        // With 8 threads and 50 types each, 400 different ids are expected.
        Assert.Equal(50 * arguments.Length, ids.SelectMany(list => list).Distinct().Count());
    }
}
