namespace Engine;

public enum ScreenOrientation { Portrait = 1, PortraitUpsideDown = 2, LandscapeLeft = 3, LandscapeRight = 4, AutoRotation = 5 }

/// <summary>The screen of a host; a window takes this size unless it is told another.</summary>
public sealed record DisplayProfile
{
    public int Width { get; init; } = 1280;
    public int Height { get; init; } = 720;
    public int RefreshRate { get; init; } = 60;
    public float Dpi { get; init; } = 96;
    public float Brightness { get; init; } = 1;
    public ScreenOrientation Orientation { get; init; } = ScreenOrientation.LandscapeLeft;
    /// <summary>Pixels at the left, top, right and bottom edge that a frame or a camera hides.</summary>
    public int[] Margins { get; init; } = [0, 0, 0, 0];
}
