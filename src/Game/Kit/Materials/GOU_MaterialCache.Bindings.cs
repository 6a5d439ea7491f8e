using System.Diagnostics.CodeAnalysis;
using Engine;

namespace ZUVovadar;

// The slots as they are stored with the scene.
partial class GOU_MaterialCache
{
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
        /// <summary>Others are left as they are.</summary>
        public bool enabled = enabled;
        /// <summary>What the slot had in the beginning.</summary>
        public Material? original = shared;
        /// <summary>What instances are made from.</summary>
        public Material? source = shared;
        /// <summary>The renderer's own.</summary>
        [NotStored] public Material? cloned = cloned;

        internal readonly bool Fits(int slot) => slot < 0 || slot == index;
    }
}
