/*
 * Writes a value into the second material of each pair that a cache's renderers hold; the first,
 * the shared one, is only read. The generic overload writes through PropSetter, and the table
 * overload unpacks a tagged value and hands it to that one. The colour overload computes a new
 * colour per material, through _GetModifiedColor and CombineColor.
 */
using Engine;
using Morvek.Base;
using Morvek.Gfx;
using static Morvek.Gfx.BaseMaterialsCache;
using DataType = Morvek.Base.DataTableEx.DataType;

namespace Morvek.Pylonix.Gfx.MatFX;

// Values for all of a model's own materials. Each gives the number of materials that took it.
partial class ShaderFactory
{
    public static int CommitPropsToShaders<T>(BaseMaterialsCache cache, int propertyId, T value)
    {
        int written = 0;
        foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Property))
        {
            // A missing material, a missing property or a T without a setter gives false and isn't
            // counted.
            if (PropSetter<T>.Invoke(pair._2, propertyId, value)) written++;
        }
        return written;
    }

    public static int CommitPropsToShaders(BaseMaterialsCache cache, int propertyId, DataTableEx.Value value)
    {
        switch (value.valueType)
        {
            // Null data leaves the materials alone and gives 0. An object that is no texture
            // becomes null here, and the setter then removes the texture.
            case DataType.UserData: return value.ToUserData() is { } held ? CommitPropsToShaders(cache, propertyId, held as Texture) : 0;
            case DataType.Integer: return CommitPropsToShaders(cache, propertyId, value.ToInteger());
            case DataType.Double: return CommitPropsToShaders(cache, propertyId, value.ToNumber());
            case DataType.Vector2:
                // The type of the out variable selects T and so the setter, here the one that pads
                // with zeros.
                value.Get(out Vector2 two);
                return CommitPropsToShaders(cache, propertyId, two);
            case DataType.Vector3:
                value.Get(out Vector3 three);
                return CommitPropsToShaders(cache, propertyId, three);
            case DataType.Vector4:
                value.Get(out Vector4 four);
                return CommitPropsToShaders(cache, propertyId, four);
            case DataType.Quaternion:
                value.Get(out Quaternion turn);
                return CommitPropsToShaders(cache, propertyId, turn);
            case DataType.Color4f:
                value.Get(out Color color);
                return CommitPropsToShaders(cache, propertyId, color);
            case DataType.Color32:
                value.Get(out Color32 bytes);
                return CommitPropsToShaders(cache, propertyId, bytes);
            default: return 0;
        }
    }

    /// <summary>Changes a colour in place of setting it.</summary>
    public static int CommitPropsToShaders(
        BaseMaterialsCache cache, int propertyId, in Color value, ColorFieldMask mask, ColorModifyType modifyType, in Color? tint, ColorSourceType source)
    {
        int written = 0;
        foreach (MaterialPair pair in new ModelMaterials(cache, RequirePropFromRenderer.Property))
        {
            if (pair._1 == null || pair._2 == null || !pair._2.HasProperty(propertyId)) continue;
            // From the current colour, repeated calls build up: adding 0.1 twice to 0.5 gives 0.7.
            // From the shared one each call starts afresh and gives 0.6.
            Color from = (source == ColorSourceType.Current ? pair._2 : pair._1).GetColor(propertyId);
            pair._2.SetColor(propertyId, _GetModifiedColor(from, value, mask, modifyType, tint));
            written++;
        }
        return written;
    }

    /// <summary>A tint scales what the colour begins with, or else what replaces it.</summary>
    public static Color _GetModifiedColor(in Color from, in Color value, ColorFieldMask mask, ColorModifyType modifyType, in Color? tint)
    {
        Color shade = tint ?? Color.white;
        // With a start of 0.8, a value of 0.6 and a tint of 0.5, Replace gives 0.3 and Add gives
        // 0.4 + 0.6 = 1. Unless replacing, channels outside the mask keep the tinted start, 0.4,
        // and not 0.8.
        return modifyType == ColorModifyType.Replace ? CombineColor(from, value * shade, modifyType, mask) : CombineColor(from * shade, value, modifyType, mask);
    }

    /// <summary>Channels beside the mask stay those of the first colour.</summary>
    public static Color CombineColor(in Color a, in Color b, ColorModifyType type, ColorFieldMask mask)
    {
        Color all = type switch
        {
            ColorModifyType.Modulate => a * b,
            ColorModifyType.Add => new Color(a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a),
            _ => b,
        };
        if (mask == ColorFieldMask.All) return all;
        // With a mask of R and A, (0.2, 0.4, 0.6, 1) replaced by (1, 1, 1, 0) becomes (1, 0.4,
        // 0.6, 0).
        return new Color(
            (mask & ColorFieldMask.R) != 0 ? all.r : a.r, (mask & ColorFieldMask.G) != 0 ? all.g : a.g,
            (mask & ColorFieldMask.B) != 0 ? all.b : a.b, (mask & ColorFieldMask.A) != 0 ? all.a : a.a);
    }
}
