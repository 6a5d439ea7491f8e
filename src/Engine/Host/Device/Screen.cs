using System;

namespace Engine;

/// <summary>The window's picture in pixels, and what the host profile says about the screen behind it.</summary>
public static class Screen
{
    static DisplayProfile Display => Application.Profile.Display;

    public static int width { get; private set; } = 1280;
    public static int height { get; private set; } = 720;
    /// <summary>Pixels per unit of the interface: 2 where the player has the desktop at 200 %.</summary>
    public static float scale { get; internal set; } = 1;
    public static float dpi => Display.Dpi;
    public static Resolution currentResolution => new(width, height, RefreshRate);
    public static Resolution[] resolutions => [currentResolution];

    /// <summary>The part of the picture that no frame or camera hides, from the bottom left. A window without such a part counts as a whole.</summary>
    public static Rect safeArea
    {
        get
        {
            (float left, float top, float right, float bottom) = (MarginAt(0), MarginAt(1), MarginAt(2), MarginAt(3));
            var area = new Rect(left, bottom, width - left - right, height - top - bottom);
            return area.width > 0 && area.height > 0 ? area : new Rect(0, 0, width, height);
        }
    }

    static float MarginAt(int side) => MathF.Round(Display.Margins[side] * scale);

    public static Rect[] cutouts => [];

    public static ScreenOrientation orientation { get; set; } = ScreenOrientation.LandscapeLeft;
    public static bool autorotateToLandscapeLeft { get; set; } = true;
    public static bool autorotateToLandscapeRight { get; set; } = true;
    public static bool autorotateToPortrait { get; set; }
    public static bool autorotateToPortraitUpsideDown { get; set; }
    public static float brightness { get; set => field = value.Or(field); } = 1;
    /// <summary>Seconds without input until the screen goes dark; -1 never.</summary>
    public static int sleepTimeout { get; set; } = -2;

    /// <summary>Of the monitor that shows the window.</summary>
    internal static int RefreshRate { get; set; } = 60;

    internal static void Resize(int newWidth, int newHeight)
    {
        (width, height) = (newWidth, newHeight);
        Graphics.Device.WindowSize = new Vector2Int(newWidth, newHeight);
    }

    internal static void TakeProfile()
    {
        orientation = Display.Orientation;
        brightness = Display.Brightness;
        RefreshRate = Display.RefreshRate;
        Resize(Display.Width, Display.Height);
    }
}

public readonly record struct Resolution(int width, int height, int refreshRate)
{
    public override string ToString() => $"{width} x {height} @ {refreshRate}Hz";
}
