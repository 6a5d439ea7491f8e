using System;
using System.Collections.Generic;

namespace Engine;

public abstract partial class Renderer
{
    [Stored] Material?[] _materials = [];
    bool _ownsMaterials;

    /// <summary>The material of slot 0 as it was assigned.</summary>
    public Material? sharedMaterial
    {
        get => _materials.Length > 0 ? _materials[0] : null;
        set
        {
            if (_materials.Length == 0) _materials = new Material?[1];
            _materials[0] = value;
            _ownsMaterials = false;
        }
    }

    /// <summary>One for each sub-mesh; an empty slot draws nothing.</summary>
    public Material?[] sharedMaterials
    {
        get => (Material?[])_materials.Clone();
        set
        {
            if (value.Length != _materials.Length) _materials = new Material?[value.Length];
            value.CopyTo(_materials, 0);
            _ownsMaterials = false;
        }
    }

    public void GetSharedMaterials(List<Material?> materials)
    {
        materials.Clear();
        materials.AddRange(_materials);
    }

    /// <summary>The renderer's own copy in slot 0.</summary>
    public Material? material
    {
        get => Own().Length > 0 ? _materials[0] : null;
        set => sharedMaterial = value;
    }

    /// <summary>
    /// The first read copies the materials and installs the copies, so that later reads and the shared ones return them too;
    /// after an assignment the next read copies anew.
    /// </summary>
    public Material?[] materials
    {
        get => (Material?[])Own().Clone();
        set => sharedMaterials = value;
    }

    private protected ReadOnlySpan<Material?> Slots => _materials;

    Material?[] Own()
    {
        if (_ownsMaterials) return _materials;
        for (int i = 0; i < _materials.Length; i++)
            if (_materials[i] is { } source && source) _materials[i] = new Material(source);
        _ownsMaterials = true;
        return _materials;
    }
}
