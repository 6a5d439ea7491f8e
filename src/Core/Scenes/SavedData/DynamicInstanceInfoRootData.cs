/*
 * Holds descriptions of scene objects as plain data; Load and FixHierarchy do nothing here.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Gfx;

/// <summary>Lists objects of a scene that the game creates from their templates.</summary>
public sealed class DynamicInstanceInfoRootData : Behaviour
{
    public List<InstanceInfo>? m_InstanceInfo;
    public bool valid;

    public sealed class InstanceInfo
    {
        public Vector3 position, scale = Vector3.one;
        public Quaternion rotation = Quaternion.identity;
        public Bounds bounds;
        public string hierarchy = "", name = "", layer = "", tag = "", assetPath = "", userData = "";
        public int editorFlags;
        public bool active = true;
    }

    /// <summary>
    /// Replaces the whole list and keeps the caller's own instance, so later changes to it show
    /// here. A null list also sets valid.
    /// </summary>
    public void Save(List<InstanceInfo>? list) => (m_InstanceInfo, valid) = (list, true);
    public void Load() { }
    public void FixHierarchy() { }
}
