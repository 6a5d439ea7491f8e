using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Gfx;

namespace ZUVovadar;

// Instances go at once, and their slots show the source again; "restoring" means the material that they had in the beginning.
partial class GOU_MaterialCache
{
    public void ClearAllClonedMaterials(bool restoreToOriginal) => UnloadAll(restoreToOriginal);

    public void UnloadAll(bool restoreToOriginal)
    {
        if (m_dirty == 0 && !restoreToOriginal) return;
        UnloadAll(m_materialBindings, restoreToOriginal);
        m_dirty = 0;
    }

    public void UnloadAll(List<MaterialBinding>? list, bool restoreToOriginal)
    {
        foreach (ref MaterialBinding binding in CollectionsMarshal.AsSpan(list)) RemoveClonedMaterialBinding(ref binding, -1, restoreToOriginal);
    }

    /// <summary>The position of the renderer's binding, when an instance went; otherwise -1 and false.</summary>
    public (int, bool) RevertAllMaterialInstanceForRenderer(Renderer renderer, int index, bool restoreToOriginal)
    {
        int position = Find(renderer);
        if (position < 0 || !restoreToOriginal && (m_dirty & 1 << position) == 0) return (-1, false);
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
                any |= Destroy(ref pair.cloned);
            }
            // With the first slot alone it stays a matter of that slot.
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
}
