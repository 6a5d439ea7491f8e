/*
 * Draws round shadows in batches, one mesh for each pair of material and static flag. A shadow
 * comes in through Add and leaves through Remove. In each LateUpdate, shadows whose material or
 * flag has changed are regrouped first; then the batches build their meshes from the corners and
 * colours that the shadows work out by casting a ray. A static batch does so only when it is
 * dirty, and its shadows keep the place where they fell.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>Draws all round shadows: those with the same material as one mesh, the ones that never move apart from the others.</summary>
[ExecutionOrder(310)]
public sealed class FS_ShadowManager : BehaviourSingleton<FS_ShadowManager>
{
    readonly List<FS_ShadowManagerMesh> _meshes = [];
    readonly List<FS_ShadowSimple> _changed = [];

    public static FS_ShadowManager? Manager() => sharedInstance;

    internal void Add(FS_ShadowSimple shadow)
    {
        // The material must be set by now, as a new batch is keyed and named by it. An emptied
        // batch stays for later use.
        FS_ShadowManagerMesh? mesh = _meshes.Find(mesh => mesh.IsFor(shadow));
        if (mesh == null) _meshes.Add(mesh = new FS_ShadowManagerMesh(shadow.shadowMaterial!, shadow.isStatic, transform));
        mesh.Add(shadow);
    }

    internal void Remove(FS_ShadowSimple shadow)
    {
        foreach (FS_ShadowManagerMesh mesh in _meshes)
        {
            // The batches are asked in turn, not picked by IsFor: the shadow's material may have
            // changed since it was added.
            if (mesh.Remove(shadow)) return;
        }
    }

    /// <summary>For a static shadow whose object or ground has moved after all.</summary>
    public void RecalculateStaticGeometry()
    {
        foreach (FS_ShadowManagerMesh mesh in _meshes) mesh.ThrowAgain();
    }

    protected override void OnUninitialize()
    {
        foreach (FS_ShadowManagerMesh mesh in _meshes) mesh.Dispose();
        _meshes.Clear();
    }

    void LateUpdate()
    {
        // All batches are searched before any shadow is added again, because Add may append to
        // _meshes, which must not happen while it is looped over.
        foreach (FS_ShadowManagerMesh mesh in _meshes) mesh.TakeChanged(_changed);
        foreach (FS_ShadowSimple shadow in _changed) Add(shadow);
        _changed.Clear();
        Camera? camera = EngineUtils.mainCamera;
        int layers = camera != null ? camera.cullingMask : 0;
        foreach (FS_ShadowManagerMesh mesh in _meshes) mesh.Build(layers);
    }
}

/// <summary>The shadows of one material.</summary>
sealed class FS_ShadowManagerMesh : IDisposable
{
    /// <summary>More corners do not fit into one mesh.</summary>
    const int MostShadows = 16249;

    readonly List<FS_ShadowSimple> _shadows = [];
    readonly Material _material;
    readonly bool _isStatic;
    readonly GameObject _object;
    readonly Mesh _mesh = new() { name = "shadow mesh" };
    Vector3[] _verts = [];
    Color32[] _colors = [];
    Vector2[] _uvs = [];
    ushort[] _indices = [];
    int _shown;
    /// <summary>Shadows have come or gone since the mesh was built. A static mesh is built anew only then.</summary>
    bool _isDirty;

    internal FS_ShadowManagerMesh(Material material, bool isStatic, Transform root)
    {
        (_material, _isStatic) = (material, isStatic);
        _object = new GameObject((isStatic ? "ShadowMeshStatic_" : "ShadowMesh_") + material.name);
        _object.transform.SetParent(root, false);
        _object.AddComponent<MeshFilter>().sharedMesh = _mesh;
        _object.AddComponent<MeshRenderer>().sharedMaterial = material;
    }

    internal bool IsFor(FS_ShadowSimple shadow) => shadow.isStatic == _isStatic && ReferenceEquals(shadow.shadowMaterial, _material);

    internal void Add(FS_ShadowSimple shadow)
    {
        // A static shadow that was switched off and on, or comes from another batch, must cast its
        // ray again.
        shadow.isThrown = false;
        _shadows.Add(shadow);
        _isDirty = true;
    }

    internal void ThrowAgain()
    {
        foreach (FS_ShadowSimple shadow in _shadows) shadow.isThrown = false;
        _isDirty = true;
    }

    internal bool Remove(FS_ShadowSimple shadow)
    {
        if (!_shadows.Remove(shadow)) return false;
        _isDirty = true;
        return true;
    }

    /// <summary>Hands over those that have got another material, or now move or rest.</summary>
    internal void TakeChanged(List<FS_ShadowSimple> changed)
    {
        for (int i = _shadows.Count - 1; i >= 0; i--)
        {
            // One that has lost its material stays in its old batch, since Add cannot make a batch
            // without one.
            if (IsFor(_shadows[i]) || _shadows[i].shadowMaterial == null) continue;
            changed.Add(_shadows[i]);
            _shadows.RemoveAt(i);
            _isDirty = true;
        }
    }

    internal void Build(int layers)
    {
        if (_isStatic && !_isDirty) return;
        _isDirty = false;
        int count = 0;
        foreach (FS_ShadowSimple shadow in _shadows)
        {
            // Without a main camera the mask is 0 and no moving shadow is drawn. Static ones
            // ignore the mask, as their mesh is not rebuilt when it changes.
            if (!_isStatic && (layers & 1 << shadow.gameObject.layer) == 0) continue;
            // Static ones stay where they fell when others come and go.
            if (!_isStatic || !shadow.isThrown) shadow.isThrown = shadow.CalculateShadowGeometry();
            // A static shadow that hit nothing is tried again at the next rebuild, not in the next
            // frame.
            if (!shadow.isThrown) continue;
            if (count == MostShadows)
            {
                ULogFile.Shared.instance.LogError("Too many shadows. limit is {0}", MostShadows);
                break;
            }
            if (count * 4 == _verts.Length) Grow();
            shadow.corners.CopyTo(_verts.AsSpan(count * 4));
            _colors.AsSpan(count * 4, 4).Fill(shadow.color);
            count++;
        }
        // Going from three shadows to none still needs a call, to empty the mesh.
        if (count + _shown > 0) Show(count);
    }

    void Show(int count)
    {
        // Old indices could point past the end of a shorter vertex list, so the mesh is emptied
        // first. With an equal count, indices and picture coordinates still hold and are not sent
        // again.
        if (count != _shown) _mesh.Clear();
        _mesh.SetVertices(_verts.AsSpan(0, count * 4));
        _mesh.SetColors(_colors.AsSpan(0, count * 4));
        if (count == _shown) return;
        _shown = count;
        _mesh.SetUVs(0, _uvs.AsSpan(0, count * 4));
        _mesh.SetIndices(_indices.AsSpan(0, count * 6), MeshTopology.Triangles, 0);
    }

    /// <summary>What never changes is written here.</summary>
    void Grow()
    {
        // Half the corners is twice the shadows: 0 gives 16, 64 corners give 32. The last step,
        // 16384, has 65535 as its highest index, which just fits a ushort.
        int size = Math.Max(16, _verts.Length / 2);
        Array.Resize(ref _verts, size * 4);
        Array.Resize(ref _colors, size * 4);
        (_uvs, _indices) = (new Vector2[size * 4], new ushort[size * 6]);
        for (int i = 0; i < size; i++)
        {
            ReadOnlySpan<Vector2> square = [new(0, 0), new(1, 0), new(1, 1), new(0, 1)];
            square.CopyTo(_uvs.AsSpan(i * 4));
            // Two triangles for each square: 0, 1, 2 and 2, 3, 0 for the first, 4, 5, 6 and 6, 7,
            // 4 for the second.
            for (int corner = 0; corner < 6; corner++) _indices[i * 6 + corner] = (ushort)(i * 4 + (corner < 3 ? corner : (corner - 1) % 4));
        }
    }

    public void Dispose()
    {
        EngineObject.Destroy(_mesh);
        if (_object != null) EngineObject.Destroy(_object);
    }
}
