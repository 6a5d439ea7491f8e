using Engine;

namespace Morvek.Gfx;

/// <summary>How much of an effect is shown; 3 is all of it.</summary>
public enum VFXLOD { _0 = 0, _1 = 1, _2 = 2, _3 = 3, _Max = 3 }

/// <summary>How the level of detail is chosen.</summary>
public enum VFXLODMode
{
    /// <summary>By the caller who plays the effect.</summary>
    Default = 0,
    Hide = 1,
    /// <summary>Also by the device's load: less while it is busy.</summary>
    Adaptive = 2,
}

/// <summary>The parts of an effect that come with each level.</summary>
public struct VFXLOD_Groups
{
    public bool valid;
    public Group _1, _2, _3;

    public struct Group
    {
        /// <summary>The object below the effect's root with the parts that the level adds.</summary>
        public GameObject? group;
        public VFXLOD lod;
        /// <summary>The group's particle systems follow one another in the effect's list.</summary>
        public byte particleOffset, particleCount;
        public byte complexRenderPassCount;
        /// <summary>Particle systems and trails.</summary>
        public byte childCount;
    }
}
