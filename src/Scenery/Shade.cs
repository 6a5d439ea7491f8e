using System;
using Engine;

namespace Scenery;

/// <summary>Soft shadows on the flat ground, which lie away from the sun.</summary>
static class Shade
{
    const float AboveGround = 0.02f;

    static readonly float s_lengthForHeight = 1 / MathF.Tan(Sky.SunHeight * MathF.PI / 180);

    static Material? s_material;

    /// <summary>Gives the shadow's foot; who turns its owner keeps it straight.</summary>
    internal static Transform Cast(Transform owner, float width, float height)
    {
        Transform foot = new GameObject("Shade").transform;
        foot.SetParent(owner, false);
        KeepStraight(foot);

        float length = height * s_lengthForHeight;
        Transform shadow = GameObject.CreatePrimitive(PrimitiveType.Quad).transform;
        shadow.GetComponent<MeshRenderer>()!.sharedMaterial = s_material ??= Paint.Unlit("Fernhollow/BlobShadow", Paint.Shadow());
        shadow.SetParent(foot, false);
        shadow.localPosition = new Vector3(0, AboveGround, length * 0.42f);
        shadow.localEulerAngles = new Vector3(90, 0, 0);
        shadow.localScale = new Vector3(width, width + length, 1);
        return foot;
    }

    internal static void KeepStraight(Transform foot) => foot.eulerAngles = new Vector3(0, Sky.SunDirection, 0);
}
