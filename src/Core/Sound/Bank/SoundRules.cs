using System;
using System.Globalization;
using System.Text.RegularExpressions;

namespace UniSound;

/// <summary>What a definition of a sound may say. The content tool asks this too, so that a build tells what the game would refuse.</summary>
static partial class SoundRules
{
    internal const int MostSamples = 10;
    internal const string PathRule = "the path has to begin with 'Sound/'";

    /// <summary>Whether a file, as a sample names it, lies where the game looks for sounds.</summary>
    internal static bool IsPath(string file) => Path().IsMatch(file);

    /// <summary>Null for a text that is no value of the type.</summary>
    internal static object? Parse(Type type, string text)
    {
        if (type.IsEnum) return Enum.TryParse(type, text, out object? member) && Enum.IsDefined(type, member) ? member : null;
        if (type == typeof(int)) return int.TryParse(text, CultureInfo.InvariantCulture, out int whole) ? whole : null;
        // Without thousands separators: "0,8" must not be read as 8.
        if (type == typeof(float)) return float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) ? number : null;
        return text;
    }

    internal static string Describe(Type type) =>
        type.IsEnum ? "one of " + string.Join(", ", Enum.GetNames(type)) : type == typeof(int) ? "a whole number" : "a number";

    [GeneratedRegex(@"^(Default/)?(Localized/(\w+/\w+/))?Sound/")]
    private static partial Regex Path();
}
