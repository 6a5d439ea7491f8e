/*
 * Gathers blending, depth test, culling and write masks into one value, which a device takes whole
 * through SetState.
 */
namespace Engine;

/// <summary>
/// SrcAlpha with OneMinusSrcAlpha mixes by opacity: alpha 0.25 gives a quarter of the new colour
/// and three quarters of the old.
/// </summary>
public enum BlendFactor
{
    Zero = 0, One = 1, DstColor = 2, SrcColor = 3, OneMinusDstColor = 4, SrcAlpha = 5,
    OneMinusSrcColor = 6, DstAlpha = 7, OneMinusDstAlpha = 8, SrcAlphaSaturate = 9, OneMinusSrcAlpha = 10,
}

public enum CompareFunction { Disabled = 0, Never = 1, Less = 2, Equal = 3, LessEqual = 4, Greater = 5, NotEqual = 6, GreaterEqual = 7, Always = 8 }

public enum CullMode { Off = 0, Front = 1, Back = 2 }

/// <summary>How a draw meets what is there already.</summary>
public readonly record struct DrawState(
    BlendFactor SourceBlend, BlendFactor TargetBlend, CompareFunction DepthTest, CullMode Cull, bool DepthWrite, byte ColorMask, bool DepthClamp, bool Mirrored);
