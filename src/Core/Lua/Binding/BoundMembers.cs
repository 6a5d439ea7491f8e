/*
 * Reads and writes bound fields and properties for scripts, with one class for each pairing of
 * field or property with instance or static. The base classes make one Accessor from the
 * reflection data and tell it whether reading and writing are possible. The sealed classes only
 * choose the target: the object on the Lua stack, or null for a static member.
 */
using System.Reflection;
using static NativeLua.LuaDLL;

namespace NativeLua;

/// <summary>A field or property that scripts read and write like a field of a table. The object is argument 1, a new value 3.</summary>
public abstract class MemberBase
{
    /// <summary>Pushes one value.</summary>
    public abstract void Get(nint L);
    public abstract void Set(nint L);
}

public abstract class FieldBase(FieldInfo field) : MemberBase
{
    public readonly FieldInfo m_fieldInfo = field;
    /// <summary>
    /// A field can be read in any case, but a readonly or const one is marked as not writable.
    /// </summary>
    private protected readonly Accessor _accessor = new(field, field.FieldType, true, !field.IsInitOnly && !field.IsLiteral);
}

public sealed class InstanceField(FieldInfo field) : FieldBase(field)
{
    public override void Get(nint L) => _accessor.GetFromObject(L);
    public override void Set(nint L) => _accessor.SetInObject(L);
}

public sealed class StaticField(FieldInfo field) : FieldBase(field)
{
    public override void Get(nint L) => _accessor.Get(L, null);
    public override void Set(nint L) => _accessor.Set(L, null);
}

public abstract class PropertyBase(PropertyInfo property) : MemberBase
{
    public readonly PropertyInfo m_propertyInfo = property;
    /// <summary>
    /// Without an argument these calls find public accessors only, so a property with a public get
    /// and a private set counts as readable but not writable.
    /// </summary>
    private protected readonly Accessor _accessor = new(
        property, property.PropertyType, property.GetGetMethod() != null, property.GetSetMethod() != null);
}

public sealed class InstanceProperty(PropertyInfo property) : PropertyBase(property)
{
    public override void Get(nint L) => _accessor.GetFromObject(L);
    public override void Set(nint L) => _accessor.SetInObject(L);
}

public sealed class StaticProperty(PropertyInfo property) : PropertyBase(property)
{
    public override void Get(nint L)
    {
        // Nil stands in for a missing getter, since Get has to push one value.
        if (_accessor.CanRead) _accessor.Get(L, null);
        else lua_pushnil(L);
    }

    public override void Set(nint L)
    {
        if (_accessor.CanWrite) _accessor.Set(L, null);
    }
}
