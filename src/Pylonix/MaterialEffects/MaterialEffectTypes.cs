using System;

namespace Morvek.Gfx.MatFX
{
    // Stored in materials, and passed by callers as numbers.

    /// <summary>How a whole model is shown at present.</summary>
    public enum StateId { None = 0, FadeIn = 1, FadeOut = 2, Normal = 3, Dissolving = 4, _Count = 5 }
    /// <summary>Shaders that draw more than the model itself.</summary>
    public enum Group { None = 0, Xray = 1, _Count = 2 }
    public enum Technique { None = 0, Skinning = 1, _Count = 2 }
    public enum MainFX { None = 0, Side_Lit = 1, Rim_Lit = 2, _Count = 3 }
    public enum AddonFX { None = 0, Fluxy = 1, _Count = 2 }
    /// <summary>Tints that last for a while.</summary>
    public enum ColorFX { None = -1, Blink = 0, Flickering = 1, Poisoned = 2, Frozen = 3, _Count = 4 }
}

namespace Morvek.Pylonix.Gfx.MatFX
{
    [Flags]
    public enum ColorFieldMask { R = 1, G = 2, B = 4, A = 8, RGB = 7, RGBA = 15, All = 15 }
    public enum ColorModifyType { Replace = 0, Modulate = 1, Add = 2 }
    /// <summary>Begin with the colour of the shared material, or with that of the renderer's own copy.</summary>
    public enum ColorSourceType { Original = 0, Current = 1 }
}
