/*
 * Flattens a cache's renderers and their material arrays into one foreach over pairs: the renderer
 * list is fetched once, when the struct is built, and the struct enumerator walks it slot by slot.
 */
using System.Collections.Generic;
using Morvek.Gfx;
using static Morvek.Gfx.BaseMaterialsCache;

namespace Morvek.Pylonix.Gfx.MatFX;

/// <summary>All materials of a model's renderers, for a loop without garbage.</summary>
readonly struct ModelMaterials(BaseMaterialsCache? cache, RequirePropFromRenderer props)
{
    readonly List<BaseMaterialsCache.RendererInfo>? _renderers = cache?.GetAllRenderers(props);

    public Enumerator GetEnumerator() => new(_renderers);

    public struct Enumerator(List<BaseMaterialsCache.RendererInfo>? renderers)
    {
        int _renderer = -1, _slot;
        MaterialPair[]? _slots;

        public readonly MaterialPair Current => _slots![_slot];

        public bool MoveNext()
        {
            if (renderers == null) return false;
            _slot++;
            // Loops because several renderers in a row may be gone or have no slots. The first
            // call also enters here, so the slot just raised to 1 goes back to 0.
            while (_slots == null || _slot >= _slots.Length)
            {
                if (++_renderer >= renderers.Count) return false;
                _slots = renderers[_renderer].renderer != null ? renderers[_renderer].materials : null;
                _slot = 0;
            }
            return true;
        }
    }
}
