using System;
using Engine;

namespace Morvek.Gfx;

/// <summary>Keeps its object on the ground, and leans it with the slope a fifth of the way in each frame.</summary>
public sealed class VehicleCaster : Behaviour
{
    const float HighestGround = 200, Reach = 1000, Clearance = 0.02f, MissDepth = 100, Lean = 0.2f;

    public static readonly int TerrainPath_Mask = GetLayerMask("Ground");

    /// <summary>Degrees; steeper ground is left alone. 0 for none.</summary>
    public float m_maxSlop = 45;

    /// <summary>An unknown name counts as the last layer.</summary>
    public static int GetLayerMask(params ReadOnlySpan<string> layerNames)
    {
        int mask = 0;
        foreach (string name in layerNames) mask |= 1 << (LayerMask.NameToLayer(name) & 31);
        return mask;
    }

    public static bool GetHeightOnTerrain(float x, float z, ref float height)
    {
        Vector3 normal = default;
        return GetHeightOnTerrain(x, z, ref height, ref normal);
    }

    /// <summary>Without ground the height goes down by 100, and the result is false.</summary>
    public static bool GetHeightOnTerrain(float x, float z, ref float height, ref Vector3 normal)
    {
        bool hasGround = Physics.Raycast(new Vector3(x, HighestGround, z), Vector3.down, out RaycastHit hit, Reach, TerrainPath_Mask);
        (height, normal) = hasGround ? (hit.point.y + Clearance, hit.normal) : (height - MissDepth, Vector3.up);
        return hasGround;
    }

    void LateUpdate()
    {
        Transform own = transform;
        Vector3 place = own.position, normal = default;
        float height = place.y;
        if (!GetHeightOnTerrain(place.x, place.z, ref height, ref normal)) return;
        if (m_maxSlop > 0 && normal.y < MathF.Cos(m_maxSlop * MathF.PI / 180)) return;
        Vector3 up = own.up;
        own.rotation = Quaternion.FromToRotation(up, up + (normal - up) * Lean) * own.rotation;
        own.position = new Vector3(place.x, height, place.z);
    }
}
