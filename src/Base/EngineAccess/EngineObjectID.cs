/*
 * Stands for engine objects by number, in one struct for objects of whatever type and one for a
 * given type T. The implicit conversions do the work: an object goes in through
 * EngineObjectInstanceIDMapping, which lists it weakly, and comes out through a lookup there. The
 * object may die between the two, and the lookup then gives null.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

/// <summary>An engine object as a number, for code that must not keep the object alive. 0 is none.</summary>
public struct EngineObjectID(int id)
{
    public int id = id;

    public readonly bool Release(bool destroy) => EngineObjectInstanceIDMapping.Release(id, destroy);

    public static implicit operator EngineObjectID(int id) => new(id);
    public static implicit operator int(EngineObjectID value) => value.id;
    /// <summary>
    /// Tells whether a number is set, not whether its object still lives: the conversion to the
    /// object can give null where this gives true.
    /// </summary>
    public static implicit operator bool(EngineObjectID value) => value.id != 0;
    public static implicit operator EngineObjectID(EngineObject? obj) => new(EngineObjectInstanceIDMapping.GetInstanceID(obj, weakref: true));
    public static implicit operator EngineObject?(EngineObjectID value) => EngineObjectInstanceIDMapping.FindObjectFromInstanceID(value.id);

    public readonly struct Comparer : IEqualityComparer<EngineObjectID>, IComparer<EngineObjectID>
    {
        /// <summary>
        /// The struct defines no equality of its own, so a dictionary without this comparer would
        /// fall back on that of ValueType, which boxes.
        /// </summary>
        public static readonly IEqualityComparer<EngineObjectID> sharedInstance = new Comparer();
        public static readonly IComparer<EngineObjectID> comparer = new Comparer();

        public static IEqualityComparer<EngineObjectID> equalityComparer => sharedInstance;

        public bool Equals(EngineObjectID a, EngineObjectID b) => a.id == b.id;
        public int GetHashCode(EngineObjectID value) => value.id;
        /// <summary>
        /// CompareTo, as a difference could overflow: -2000000000 minus 2000000000 wraps round to
        /// 294967296, which is positive.
        /// </summary>
        public int Compare(EngineObjectID a, EngineObjectID b) => a.id.CompareTo(b.id);
    }
}

/// <summary>The same for objects of one type; an object of another type reads as none.</summary>
public struct EngineObjectID<T>(int id) where T : EngineObject
{
    public int id = id;

    public readonly bool Release(bool destroy) => EngineObjectInstanceIDMapping.Release(id, destroy);

    public static implicit operator EngineObjectID<T>(int id) => new(id);
    public static implicit operator int(EngineObjectID<T> value) => value.id;
    public static implicit operator bool(EngineObjectID<T> value) => value.id != 0;
    public static implicit operator EngineObjectID<T>(T? obj) => new(EngineObjectInstanceIDMapping.GetInstanceID(obj, weakref: true));
    /// <summary>
    /// The cast comes after the lookup, so for a living object of another type the number stays set
    /// and Release still works on it.
    /// </summary>
    public static implicit operator T?(EngineObjectID<T> value) => EngineObjectInstanceIDMapping.FindObjectFromInstanceID(value.id) as T;

    public readonly struct Comparer : IEqualityComparer<EngineObjectID<T>>, IComparer<EngineObjectID<T>>
    {
        public static readonly IEqualityComparer<EngineObjectID<T>> sharedInstance = new Comparer();
        public static readonly IComparer<EngineObjectID<T>> comparer = new Comparer();

        public static IEqualityComparer<EngineObjectID<T>> equalityComparer => sharedInstance;

        public bool Equals(EngineObjectID<T> a, EngineObjectID<T> b) => a.id == b.id;
        public int GetHashCode(EngineObjectID<T> value) => value.id;
        public int Compare(EngineObjectID<T> a, EngineObjectID<T> b) => a.id.CompareTo(b.id);
    }
}
