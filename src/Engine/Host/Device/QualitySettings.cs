using System;

namespace Engine;

public enum ColorSpace { Gamma = 0, Linear = 1 }

public enum AnisotropicFiltering { Disable = 0, Enable = 1, ForceEnable = 2 }

/// <summary>How much a picture may cost. Settings without a comment about what they do have no effect; reports list them.</summary>
public static class QualitySettings
{
    public static string[] names => ["Low", "Medium", "High"];
    public static int qualityLevel { get; set => field = Math.Clamp(value, 0, names.Length - 1); } = 2;
    /// <summary>Waits for this many pictures of the monitor before each frame; 0 does not wait.</summary>
    public static int vSyncCount { get; set => field = Math.Clamp(value, 0, 2); } = 1;
    /// <summary>Samples for each pixel of the scene, which make its edges soft: 2, 4 or 8, or 1 for hard ones. The interface needs none.</summary>
    public static int antiAliasing { get; set => field = Math.Clamp(value, 1, 8); } = 4;
    /// <summary>
    /// Width and height of the scene's picture by those of the window, which it fills in any case. The interface stays sharp. Below 1 the window counts as
    /// on a screen at 100 %.
    /// </summary>
    public static float sceneScale { get; set => field = Math.Clamp(value, 0.1f, 1).Or(field); } = 1;
    public static ColorSpace activeColorSpace => ColorSpace.Gamma;
    /// <summary>In MB.</summary>
    public static int asyncUploadBufferSize { get; set; } = 16;
    /// <summary>In milliseconds per frame.</summary>
    public static int asyncUploadTimeSlice { get; set; } = 2;
    public static AnisotropicFiltering anisotropicFiltering { get; set; } = AnisotropicFiltering.Enable;
}
