using System;
using Engine;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>Reads a value of type T from a material, without boxing it.</summary>
public static class PropGetter<T>
{
    static Func<Material, int, T>? s_invoke = Find() as Func<Material, int, T>;

    /// <summary>Installs the function for another type.</summary>
    public static void SetInvoker(Func<Material, int, T> function) =>
        s_invoke = s_invoke == null ? function : throw new InvalidOperationException("Can't init twice");

    /// <summary>The default value when the material lacks the property, or there is no way for this type.</summary>
    public static T? Invoke(Material? material, int propertyId) =>
        s_invoke == null || material == null || !material.HasProperty(propertyId) ? default : s_invoke(material, propertyId);

    static Delegate? Find() =>
        typeof(T) == typeof(Vector4) ? static (Material material, int id) => material.GetVector(id)
        : typeof(T) == typeof(Color) ? static (Material material, int id) => material.GetColor(id)
        : typeof(T) == typeof(Matrix4x4) ? static (Material material, int id) => material.GetMatrix(id)
        : typeof(T) == typeof(float) ? static (Material material, int id) => material.GetFloat(id)
        : typeof(T) == typeof(int) ? static (Material material, int id) => material.GetInt(id)
        : typeof(T) == typeof(Texture) ? static (Material material, int id) => material.GetTexture(id)
        : null;
}
