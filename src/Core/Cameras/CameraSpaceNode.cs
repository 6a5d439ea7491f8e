using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>
/// Keeps its object at a fixed place in front of a camera, which it can find by name. An object that carries the camera itself stays where it is.
/// </summary>
[ExecutionOrder(200)]
public sealed class CameraSpaceNode : Behaviour
{
    public Transform? m_target;
    /// <summary>The position relative to the camera.</summary>
    public Vector3 m_offset;
    public bool m_followScale, m_autoSearch;
    /// <summary>A pattern with "*" and "?" for the camera's path in the scene.</summary>
    public string m_searchPattern = "";
    /// <summary>Cameras whose names fit this pattern are left out.</summary>
    public string m_excludePattern = "";

    /// <summary>The lengths of a matrix's axes.</summary>
    public static Vector3 _ExtractScale(in Matrix4x4 matrix) => new(Length(matrix.GetColumn(0)), Length(matrix.GetColumn(1)), Length(matrix.GetColumn(2)));

    void OnEnable() => Place();

    void Update()
    {
        if (m_target != null) return;
        if (GetComponentInChildren<Camera>() is { } own && own != null) m_target = own.transform;
        else if (m_autoSearch) m_target = Search();
    }

    void LateUpdate() => Place();

    Transform? Search()
    {
        using var cameras = GlobalBuffer<Camera>.Get();
        CameraTracker.GetAllCameras(cameras);
        foreach (Camera camera in cameras)
        {
            if (IsWanted(camera)) return camera.transform;
        }
        return null;
    }

    bool IsWanted(Camera camera)
    {
        if (camera.tag != tag || !string.IsNullOrEmpty(m_excludePattern) && StringUtils.MatchWildcard(camera.name, m_excludePattern)) return false;
        return string.IsNullOrEmpty(m_searchPattern) || StringUtils.MatchWildcard(EngineUtils.GetHierarchyPath(camera.transform), m_searchPattern);
    }

    void Place()
    {
        Transform own = transform;
        // Else the two would push each other on for ever.
        if (m_target == null || m_target.IsChildOf(own)) return;
        if (m_followScale)
        {
            Vector3 wanted = _ExtractScale(m_target.localToWorldMatrix),
                above = own.parent != null ? _ExtractScale(own.parent.localToWorldMatrix) : Vector3.one;
            own.localScale = new Vector3(wanted.x / above.x, wanted.y / above.y, wanted.z / above.z);
        }
        own.rotation = m_target.rotation;
        own.position = m_target.position + own.right * m_offset.x + own.up * m_offset.y + own.forward * m_offset.z;
    }

    static float Length(in Vector4 v) => System.MathF.Sqrt(v.x * v.x + v.y * v.y + v.z * v.z + v.w * v.w);
}
