using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace ZUVovadar;

/// <summary>
/// Gives chosen slots of a model's renderers materials of their own, made from the one that the slot had or from another one, and takes them back. Where
/// a slot is asked for, a negative one stands for any.
/// </summary>
public sealed class GOU_MaterialCache : Behaviour, ISpawnable
{
    /// <summary>The material instances of all caches, so that a copied object can tell them from assets.</summary>
    static readonly HashSet<Material> s_instances = [];

    [Stored] List<MaterialBinding>? m_materialBindings;
    /// <summary>Told of each change: the renderer, what the slot had, what it has now, and the slot.</summary>
    [Stored] EngineEvent_OnRendererMaterialChanged? m_onRendererMaterialChanged;
    /// <summary>A bit for the bindings that have instances; those whose positions are 32 apart share one.</summary>
    int _dirty;

    public event Action<Renderer, Material?, Material?, int>? onRendererMaterialChanged
    {
        add
        {
            if (value != null) (m_onRendererMaterialChanged ??= new()).AddListener(value);
        }
        remove
        {
            if (value != null) m_onRendererMaterialChanged?.RemoveListener(value);
        }
    }

    Span<MaterialBinding> Bindings => CollectionsMarshal.AsSpan(m_materialBindings);

    public void UpdateAllDirtyMask()
    {
        _dirty = 0;
        for (int i = 0; i < Bindings.Length; i++) MarkWhenDirty(i);
    }

    public void UpdateDirtyMask(int slot)
    {
        int first = slot & 31;
        if (first >= Bindings.Length) return;
        _dirty &= ~(1 << first);
        for (int i = first; i < Bindings.Length; i += 32) MarkWhenDirty(i);
    }

    /// <summary>Puts a material into a slot, and remembers nothing.</summary>
    public void RawSetSharedMaterialToRenderer(Renderer renderer, Material? material, int index)
    {
        using var slots = SlotsOf(renderer);
        if ((uint)index < (uint)slots.Count && slots[index] != material) Replace(renderer, slots, index, material);
    }

    /// <summary>A ready replacement for a material, in place of a copy. There is none here.</summary>
    public Material? MaterialAssetFilter(Material material) => null;

    /// <summary>Null for a slot without a material, which stays so.</summary>
    public Material? CloneAssetMaterial(Renderer renderer, int index, Material? source)
    {
        if (source == null) return null;
        using var slots = SlotsOf(renderer);
        if ((uint)index >= (uint)slots.Count || slots[index] == null) return null;
        Material instance = MaterialAssetFilter(source) ?? MakeCopy(source);
        Replace(renderer, slots, index, instance);
        return instance;
    }

    public void CloneAllSourceMaterials()
    {
        if (_dirty != 0) UnloadAll(false);
        for (int i = 0; i < Bindings.Length; i++)
        {
            ref MaterialBinding binding = ref Bindings[i];
            for (int pair = 0; pair < binding.materials.Length; pair++) MakeInstance(i, ref binding.materials[pair]);
        }
    }

    /// <summary>Fills the list with the enabled slots of a renderer and their instances.</summary>
    /// <param name="force">Makes those that are missing.</param>
    public void GetAllMaterialInstance(List<(int, Material?)>? output, Renderer renderer, bool force)
    {
        output?.Clear();
        int position = output == null ? -1 : Find(renderer);
        if (position < 0) return;
        ref MaterialBinding binding = ref Bindings[position];
        for (int i = 0; i < binding.materials.Length; i++)
        {
            ref MaterialPair pair = ref binding.materials[i];
            if (!pair.enabled) continue;
            if (force) MakeInstance(position, ref pair);
            output!.Add((pair.index, pair.cloned));
        }
    }

    public void GetAllMaterialInstanceForRenderer(Renderer renderer, bool force)
    {
        using var list = GlobalBuffer<(int, Material?)>.Get();
        GetAllMaterialInstance(list, renderer, force);
    }

    public Material? GetMaterialInstance(Renderer renderer, bool force, int index) => GetMaterialInstance(Find(renderer), force, index);

    /// <param name="rendererIndex">The position of the binding.</param>
    /// <param name="force">Makes the instance when it is missing.</param>
    /// <param name="index">The renderer's slot.</param>
    public Material? GetMaterialInstance(int rendererIndex, bool force, int index)
    {
        if ((uint)rendererIndex >= (uint)Bindings.Length) return null;
        int changes = 0;
        Material? instance = GetMaterialInstance(ref Bindings[rendererIndex], ref changes, force, index);
        if (changes > 0) _dirty |= 1 << rendererIndex;
        return instance;
    }

    public Material? GetMaterialInstance(ref MaterialBinding binding, ref int changes, bool force, int index)
    {
        for (int i = 0; i < binding.materials.Length; i++)
        {
            ref MaterialPair pair = ref binding.materials[i];
            if (!pair.enabled || !pair.Fits(index)) continue;
            if (force && MakeInstance(binding.renderer, ref pair)) changes++;
            return pair.cloned;
        }
        return null;
    }

    /// <summary>Lets instances be made from another material. One slot a call; false while the renderer has instances.</summary>
    /// <param name="material">Null is the one that the slot had in the beginning.</param>
    /// <param name="renderer">Looked for when its position is not known.</param>
    /// <param name="index">The renderer's slot.</param>
    /// <param name="rendererSlotIndex">The position of the binding; negative when it is not known.</param>
    public bool AssignNewSourceMaterialAsset(Material? material, Renderer? renderer, int index, int rendererSlotIndex)
    {
        int position = rendererSlotIndex < 0 ? Find(renderer) : rendererSlotIndex;
        return (uint)position < (uint)Bindings.Length && !Bindings[position].dirty && Redirect(position, index, material);
    }

    /// <summary>For a slot without an instance; the renderer's other slots may have theirs.</summary>
    internal bool Redirect(Renderer renderer, int index, Material? material) => Find(renderer) is >= 0 and int position && Redirect(position, index, material);

    bool Redirect(int position, int index, Material? material)
    {
        if (Bindings[position].renderer == null) return false;
        bool any = false;
        ref MaterialGroup materials = ref Bindings[position].materials;
        for (int i = 0; i < materials.Length; i++)
        {
            ref MaterialPair pair = ref materials[i];
            if (!pair.enabled || !pair.Fits(index)) continue;
            any = true;
            Material? source = material != null ? material : pair.original;
            if (pair.source == source) continue;
            pair.source = source;
            break;
        }
        return any;
    }

    /// <summary>Called by the pool: the next user gets the materials that the slots had in the beginning.</summary>
    public void OnDespawned()
    {
        foreach (ref MaterialBinding binding in Bindings)
        {
            if (binding.dirty || binding.redirected) RemoveClonedMaterialBinding(ref binding, -1, true);
        }
        _dirty = 0;
    }

    void Awake()
    {
        for (int i = 0; i < Bindings.Length; i++)
        {
            for (int pair = 0; pair < Bindings[i].materials.Length; pair++) Separate(i, ref Bindings[i].materials[pair]);
        }
    }

    /// <summary>The copy of an object shows the instances of that one, which go with it: it gets its own.</summary>
    void Separate(int position, ref MaterialPair pair)
    {
        Renderer? renderer = Bindings[position].renderer;
        using var slots = SlotsOf(renderer);
        if ((uint)pair.index >= (uint)slots.Count || slots[pair.index] is not { } shown) return;
        if (shown == null) Replace(renderer!, slots, pair.index, pair.source);
        else if (shown != pair.cloned && s_instances.Contains(shown))
        {
            Replace(renderer!, slots, pair.index, pair.cloned = MakeCopy(shown));
            _dirty |= 1 << position;
        }
    }

    void OnDestroy()
    {
        UnloadAll(m_materialBindings, true);
        (m_materialBindings, _dirty) = (null, 0);
    }

    int Find(Renderer? renderer)
    {
        for (int i = 0; renderer != null && i < Bindings.Length; i++)
        {
            if (Bindings[i].renderer == renderer) return i;
        }
        return -1;
    }

    void MarkWhenDirty(int position)
    {
        if (Bindings[position].dirty) _dirty |= 1 << position;
    }

    void MakeInstance(int position, ref MaterialPair pair)
    {
        if (pair.enabled && MakeInstance(Bindings[position].renderer, ref pair)) _dirty |= 1 << position;
    }

    bool MakeInstance(Renderer? renderer, ref MaterialPair pair) =>
        pair.cloned == null && renderer != null && (pair.cloned = CloneAssetMaterial(renderer, pair.index, pair.source)) != null;

    static Material MakeCopy(Material source)
    {
        var copy = new Material(source) { name = source.name };
        s_instances.Add(copy);
        return copy;
    }

    static GlobalBuffer<Material?> SlotsOf(Renderer? renderer)
    {
        GlobalBuffer<Material?> slots = GlobalBuffer<Material?>.Get();
        if (renderer != null) renderer.GetSharedMaterials(slots);
        return slots;
    }

    void Replace(Renderer renderer, List<Material?> slots, int index, Material? material)
    {
        Material? previous = slots[index];
        slots[index] = material;
        Write(renderer, slots, index, previous);
    }

    void Write(Renderer renderer, List<Material?> slots, int changed, Material? previous)
    {
        Material?[] materials = MaterialInfoCache.GetStackMaterialArray(slots.Count);
        slots.CopyTo(materials);
        renderer.sharedMaterials = materials;
        MaterialInfoCache.ClearStackMaterialArray(slots.Count);
        m_onRendererMaterialChanged?.Invoke(renderer, previous, slots[changed], changed);
    }

    // Instances are destroyed at once, and their slots show the source material again; "restoring" means the material that they had in the beginning.

    public void ClearAllClonedMaterials(bool restoreToOriginal) => UnloadAll(restoreToOriginal);

    public void UnloadAll(bool restoreToOriginal)
    {
        if (_dirty == 0 && !restoreToOriginal) return;
        UnloadAll(m_materialBindings, restoreToOriginal);
        _dirty = 0;
    }

    public void UnloadAll(List<MaterialBinding>? list, bool restoreToOriginal)
    {
        foreach (ref MaterialBinding binding in CollectionsMarshal.AsSpan(list)) RemoveClonedMaterialBinding(ref binding, -1, restoreToOriginal);
    }

    /// <summary>The position of the renderer's binding, when an instance went; otherwise -1 and false.</summary>
    public (int, bool) RevertAllMaterialInstanceForRenderer(Renderer renderer, int index, bool restoreToOriginal)
    {
        int position = Find(renderer);
        if (position < 0 || !restoreToOriginal && (_dirty & 1 << position) == 0) return (-1, false);
        if (!RemoveClonedMaterialBinding(ref Bindings[position], index, restoreToOriginal)) return (-1, false);
        UpdateDirtyMask(position);
        return (position, true);
    }

    /// <summary>True when an instance went. Listeners hear of the first slot only.</summary>
    public bool RemoveClonedMaterialBinding(ref MaterialBinding binding, int index, bool restoreToOriginal)
    {
        using var slots = SlotsOf(binding.renderer);
        int changed = -1;
        Material? previous = null;
        bool any = false;
        for (int i = 0; i < binding.materials.Length; i++)
        {
            ref MaterialPair pair = ref binding.materials[i];
            bool isMeant = pair.Fits(index);
            if (isMeant && (restoreToOriginal || pair.cloned != null))
            {
                bool isThere = (uint)pair.index < (uint)slots.Count;
                Material? shown = isThere ? slots[pair.index] : null, wanted = restoreToOriginal ? pair.original : pair.source;
                if (isThere && (restoreToOriginal || shown == pair.cloned) && shown != wanted)
                {
                    if (changed < 0) (changed, previous) = (pair.index, shown);
                    slots[pair.index] = wanted;
                }
                // An effect may show a copy of the instance at the moment.
                if (pair.cloned != null && binding.renderer != null) BaseMaterialsCache.ReplaceShared(binding.renderer, pair.cloned, wanted);
                any |= Destroy(ref pair.cloned);
            }
            // When only the first slot is meant, the sources of the others stay.
            if (restoreToOriginal && (isMeant || i > 0)) pair.source = pair.original;
        }
        if (changed >= 0) Write(binding.renderer!, slots, changed, previous);
        return any;
    }

    static bool Destroy(ref Material? instance)
    {
        if (instance == null) return false;
        MaterialInfoCache.Forget(instance);
        s_instances.Remove(instance);
        DestroyImmediate(instance);
        instance = null;
        return true;
    }

    // The slots as they are stored with the scene.

    public struct MaterialBinding
    {
        public MaterialGroup materials;
        public Renderer? renderer;

        public bool dirty => materials.dirty;
        public bool redirected => materials.redirected;
    }

    /// <summary>Most renderers have a single slot.</summary>
    public struct MaterialGroup
    {
        public int count;
        public MaterialPair first;
        public MaterialPair[]? extras;

        [UnscopedRef]
        public ref MaterialPair this[int position] => ref position == 0 ? ref first : ref extras![position - 1];

        internal readonly int Length => count > 0 ? 1 + (extras?.Length ?? 0) : 0;

        public bool dirty
        {
            get
            {
                for (int i = 0; i < Length; i++)
                {
                    if (this[i].cloned != null) return true;
                }
                return false;
            }
        }

        public bool redirected
        {
            get
            {
                for (int i = 0; i < Length; i++)
                {
                    if (this[i].source != null && this[i].source != this[i].original) return true;
                }
                return false;
            }
        }
    }

    public struct MaterialPair(int index, bool enabled, Material? shared, Material? cloned)
    {
        /// <summary>The renderer's slot.</summary>
        public int index = index;
        /// <summary>Whether this slot gets instances at all.</summary>
        public bool enabled = enabled;
        /// <summary>The material that the slot had in the beginning.</summary>
        public Material? original = shared;
        /// <summary>The material from which instances are made.</summary>
        public Material? source = shared;
        /// <summary>The instance that only this slot shows; null before it is made.</summary>
        [NotStored] public Material? cloned = cloned;

        internal readonly bool Fits(int slot) => slot < 0 || slot == index;
    }
}
