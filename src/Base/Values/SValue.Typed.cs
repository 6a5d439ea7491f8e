using System;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

// Exact access: a value is read back only as what it was stored as, and nothing here ever fails.
partial struct SValue
{
    public void Set<T>(T val)
    {
        this = default;
        _type = (int)TypeID<T>.ID;
        if (IsInline<T>()) SysUnsafe.As<Dataset.PODValue, T>(ref _val) = val;
        else Hold(val, TypeID<T>.IsRefable);
    }

    public void Set<T>(HandleRef<T> val) where T : class, IRefable
    {
        this = default;
        _type = (int)TypeID<T>.ID;
        Hold(val.refvalue, true);
    }

    /// <summary>Keeps the handle's id also when the handle is stale.</summary>
    public static SValue Ctor<T>(HandleRef<T> val) where T : class, IRefable
    {
        SValue value = default;
        value._type = (int)TypeID<T>.ID;
        (value._val._Int64, value._ref) = val.Raw;
        return value;
    }

    /// <summary>
    /// Keeps a reference, and which use of a pooled object it means. What equals null or lies in its pool is not kept.
    /// </summary>
    void Hold(object? held, bool refable)
    {
        if (held is null || held.Equals(null)) return;
        if (refable)
        {
            long id = ((IRefable)held).GetRefID().Value;
            if (id == 0) return;
            _val._Int64 = id;
        }
        _ref = held;
    }

    public T? Get<T>()
    {
        if (IsInline<T>()) return _type == (int)TypeID<T>.ID ? SysUnsafe.As<Dataset.PODValue, T>(ref _val) : default;
        return TryGetHeld(out T? held) ? held : default;
    }

    public bool IsTypeOf<T>() => IsInline<T>() ? _type == (int)TypeID<T>.ID : TryGetHeld<T>(out _);

    public HandleRef<T> GetRef<T>() where T : class, IRefable
    {
        T? held = Get<T>();
        return held is null ? HandleRef<T>.Null : new HandleRef<T>(_val._Int64, held);
    }

    /// <summary>Plain types of up to 16 bytes lie in the value; the compiler settles this per type.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal static bool IsInline<T>() => !RuntimeHelpers.IsReferenceOrContainsReferences<T>() && SysUnsafe.SizeOf<T>() <= Dataset.PODValue.Size;

    bool TryGetHeld<T>(out T? value)
    {
        value = default;
        try
        {
            // The tag is compared for copies of plain types only: an object may be read as any of its base types.
            if (_ref is null || _ref.Equals(null) || (typeof(T).IsValueType && _type != (int)TypeID<T>.ID)) return false;
            if (TypeID<T>.IsRefable && !IsSameUse<T>()) return false;
            if (_ref is not T held) return false;
            value = held;
            return true;
        }
        catch (Exception)
        {
            // An object that cannot even be compared or asked for its id is as good as none.
            return false;
        }
    }

    /// <summary>Whether the pooled object still serves the owner it was stored for. If not, the value lets go of it.</summary>
    bool IsSameUse<T>()
    {
        if (_val._Int64 == 0 || _ref is not IRefable pooled) return false;
        if (pooled.GetRefID().Value == _val._Int64) return true;
        if (_type == (int)TypeID<T>.ID)
        {
            _ref = null;
            _val._Int64 = 0;
        }
        return false;
    }
}
