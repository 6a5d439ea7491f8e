using Engine;

namespace Morvek.Gfx;

// Data that the tools which pack a scene leave on its objects. These components do nothing themselves.

/// <summary>Objects of one name are joined into one mesh.</summary>
public sealed class StaticBatchingGroup : Behaviour
{
    public string m_groupName = "";
    public bool m_reserveWorldPose;

    public string group
    {
        get => m_groupName;
        set => m_groupName = string.IsNullOrEmpty(value) ? "" : value.Trim();
    }
}

public sealed class RendererSortLayerSetting : Behaviour;

public sealed class CullingBounds : Behaviour
{
    public Bounds m_bounds;
}

public sealed class DynamicGFXGroup : Behaviour
{
    public string m_name = "";
}

/// <summary>A mesh that another object shows.</summary>
public sealed class MeshFilterData : Behaviour
{
    public Mesh? m_mesh;
    public GameObject? m_gameObject;
}

public sealed class MeshFilterLinkToSMR : Behaviour
{
    public MeshFilter? m_meshFilter;
    public SkinnedMeshRenderer? m_skinnedMeshRenderer;
}

public sealed class HostUserData : Behaviour
{
    public EngineObject? m_userData;
}

/// <summary>Bytes that are stored with an object.</summary>
public sealed class HostBlob : Behaviour
{
    [Stored] byte[]? m_bin;

    /// <summary>The array itself, not a copy.</summary>
    public byte[]? GetData() => m_bin;
    public byte[]? GetInstancedData() => (byte[]?)m_bin?.Clone();
    public void SetData(byte[]? bytes) => m_bin = (byte[]?)bytes?.Clone();
}

/// <summary>Names a scene; one without a number is not part of the build.</summary>
public struct SceneReference
{
    [Stored] string? m_Name, m_Path;
    [Stored] int m_BuildIndex;

    public string? name { readonly get => m_Name; internal set => m_Name = value; }
    public string? path { readonly get => m_Path; internal set => m_Path = value; }
    public int buildIndex { readonly get => m_BuildIndex; internal set => m_BuildIndex = value; }
    public readonly bool isInBuild => m_BuildIndex >= 0;
}
