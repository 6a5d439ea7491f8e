namespace Engine;

/// <summary>Texts drawn from OnGUI, for one frame.</summary>
public static class GUI
{
    public static Color color { get; set => field = value.Or(field); } = Color.white;
    public static bool enabled { get; set; } = true;
    public static GUISkin skin { get; } = new();

    /// <summary>In units of the interface from the window's top left, see <see cref="Screen.scale"/>.</summary>
    public static void Label(Rect place, string text, GUIStyle? style = null) => ImmediateGui.Add(place, text, style ?? skin.label);
}

public sealed class GUISkin
{
    public GUIStyle label { get; } = new();
}

public sealed class GUIStyle
{
    public GUIStyle() { }

    /// <summary>A copy to be changed.</summary>
    public GUIStyle(GUIStyle source) => (fontSize, textColor, alignment, font) = (source.fontSize, source.textColor, source.alignment, source.font);

    public int fontSize { get; set; } = 16;
    public Color textColor { get; set; } = Color.white;
    public TextAnchor alignment { get; set; }
    public Font? font { get; set; }
}
