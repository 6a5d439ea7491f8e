/*
 * Resolves shader property names to ids once, when the class is initialised, so that callers can
 * set properties without looking up strings. Find asks Imp_Find first if it is set and gives it
 * the name unchanged; only the engine's own look-up gets the name cut at the first NUL.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The ids of shader properties that are set often, and where shaders are looked up.</summary>
public static class ShaderCache
{
    /// <summary>
    /// Sets the length of both palette arrays, so names and ids stay in step.
    /// </summary>
    const int MatrixPaletteSize = 64;

    public static readonly int PropId_MainTex = Shader.PropertyToID("_MainTex");
    public static readonly int PropId_MainAlphaTex = Shader.PropertyToID("_MainAlphaTex");
    public static readonly int PropId_XrayTex = Shader.PropertyToID("_XrayTex");
    public static readonly int PropId_TintColor = Shader.PropertyToID("_TintColor");
    public static readonly int PropId_Alpha = Shader.PropertyToID("_Alpha");
    public static readonly int PropId_RimColor = Shader.PropertyToID("_RimColor");
    public static readonly int PropId_DissolveTimeline = Shader.PropertyToID("_DissolveTimeline");
    public static readonly int PropId_MatrixPalette = Shader.PropertyToID("_MatrixPalette");
    public static readonly int PropId_StreamerColor1 = Shader.PropertyToID("_StreamerColor1");
    public static readonly int PropId_StreamerColor2 = Shader.PropertyToID("_StreamerColor2");
    public static readonly int PropId_StreamerSpeedX = Shader.PropertyToID("_StreamerSpeedX");
    public static readonly int PropId_StreamerSpeedY = Shader.PropertyToID("_StreamerSpeedY");
    public static readonly int PropId_StreamerTex = Shader.PropertyToID("_StreamerTex");
    public static readonly int PropId_TexelSize = Shader.PropertyToID("_TexelSize");
    /// <summary>
    /// Must stay above PropId_MatrixPaletteIds, because static fields are initialised in the order
    /// they are written. Index 5 holds "_MatrixPalette5".
    /// </summary>
    public static readonly string[] PropId_MatrixPaletteIdNames = [.. Enumerable.Range(0, MatrixPaletteSize).Select(i => $"_MatrixPalette{i}")];
    /// <summary>
    /// The id at an index belongs to the name at the same index.
    /// </summary>
    public static readonly int[] PropId_MatrixPaletteIds = Array.ConvertAll(PropId_MatrixPaletteIdNames, Shader.PropertyToID);

    /// <summary>Replaces the engine's own look-up.</summary>
    public static Func<string, Shader?>? Imp_Find;

    /// <summary>A name from native code may be longer than its text, which ends at the first NUL.</summary>
    public static Shader? Find(string name) =>
        Imp_Find != null ? Imp_Find(name) : Shader.Find(name.IndexOf('\0') is >= 0 and int end ? name[..end] : name);

    /// <summary>
    /// Only logs. Without a static constructor the runtime chooses when the ids are resolved, at
    /// the latest on the first access to a static field.
    /// </summary>
    public static void Setup() => ULogFile.Shared.instance.Log("ShaderCache.Setup");
}
