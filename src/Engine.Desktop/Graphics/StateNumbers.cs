/*
 * Translates the blend factors and depth comparisons of a pass into OpenGL's values, by lookup
 * without any state. Neither method throws: a value without an entry gets a fixed fallback.
 */
using Silk.NET.OpenGL;

namespace Engine.Desktop;

/// <summary>The numbers of OpenGL for what a pass states.</summary>
static class StateNumbers
{
    /// <summary>
    /// One is both the translation of the engine's own One and the fallback, so an unknown factor
    /// leaves its colour unscaled.
    /// </summary>
    internal static GLEnum From(Engine.BlendFactor factor) => factor switch
    {
        Engine.BlendFactor.Zero => GLEnum.Zero,
        Engine.BlendFactor.DstColor => GLEnum.DstColor,
        Engine.BlendFactor.SrcColor => GLEnum.SrcColor,
        Engine.BlendFactor.OneMinusDstColor => GLEnum.OneMinusDstColor,
        Engine.BlendFactor.SrcAlpha => GLEnum.SrcAlpha,
        Engine.BlendFactor.OneMinusSrcColor => GLEnum.OneMinusSrcColor,
        Engine.BlendFactor.DstAlpha => GLEnum.DstAlpha,
        Engine.BlendFactor.OneMinusDstAlpha => GLEnum.OneMinusDstAlpha,
        Engine.BlendFactor.SrcAlphaSaturate => GLEnum.SrcAlphaSaturate,
        Engine.BlendFactor.OneMinusSrcAlpha => GLEnum.OneMinusSrcAlpha,
        _ => GLEnum.One,
    };

    /// <summary>
    /// The fallback lets each fragment pass, whatever depth is stored; the engine's own value for
    /// that comparison arrives here too.
    /// </summary>
    internal static DepthFunction From(CompareFunction function) => function switch
    {
        CompareFunction.Never => DepthFunction.Never,
        CompareFunction.Less => DepthFunction.Less,
        CompareFunction.Equal => DepthFunction.Equal,
        CompareFunction.LessEqual => DepthFunction.Lequal,
        CompareFunction.Greater => DepthFunction.Greater,
        CompareFunction.NotEqual => DepthFunction.Notequal,
        CompareFunction.GreaterEqual => DepthFunction.Gequal,
        _ => DepthFunction.Always,
    };
}
