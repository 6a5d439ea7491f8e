using Engine;

namespace Morvek.Gfx;

/// <summary>How much of an effect is shown; 3 is all of it.</summary>
public enum VFXLOD { _0 = 0, _1 = 1, _2 = 2, _3 = 3, _Max = 3 }

/// <summary>Who decides how much is shown.</summary>
public enum VFXLODMode
{
    /// <summary>Whoever plays the effect.</summary>
    Default = 0,
    Hide = 1,
    /// <summary>The device too: less while it is busy.</summary>
    Adaptive = 2,
}

/// <summary>The parts of an effect that come with each level.</summary>
public struct VFXLOD_Groups
{
    public bool valid;
    public Group _1, _2, _3;

    public struct Group
    {
        /// <summary>Below the effect's root; holds what the level adds.</summary>
        public GameObject? group;
        public VFXLOD lod;
        /// <summary>The group's particle systems follow one another in the effect's list.</summary>
        public byte particleOffset, particleCount;
        public byte complexRenderPassCount;
        /// <summary>Particle systems and trails.</summary>
        public byte childCount;
    }
}
