/*
 * Turns the program's arguments into one checked record, or throws a FormatException that says
 * what is wrong. Parse walks the array once; an option with a value fetches it through a local
 * function that moves the same index, and ParseSize, ParseCount and ParseName refuse what is out
 * of range. Rules that span two options come after the walk, so the order of the options does not
 * matter. An option given twice keeps its last value.
 */
using System;
using System.Globalization;
using System.Linq;

/// <summary>What the player program was asked to do.</summary>
sealed record CommandLine
{
    const int LongestName = 20;
    /// <summary>Pixels on a side: graphics cards take no larger pictures.</summary>
    const int LargestSize = 16384;

    internal string? Scene { get; private set; }
    internal string Profile { get; private set; } = "android";
    /// <summary>
    /// Null leaves the display of the profile as it is.
    /// </summary>
    internal (int Width, int Height)? Size { get; private set; }
    /// <summary>0 plays until the player quits.</summary>
    internal int Frames { get; private set; }
    internal string? Picture { get; private set; }
    /// <summary>Who is signed in on the device.</summary>
    internal string? Account { get; private set; }
    internal bool Offline { get; private set; }
    internal bool Headless { get; private set; }

    /// <exception cref="FormatException">An option is unknown, or its value is.</exception>
    internal static CommandLine Parse(string[] arguments)
    {
        var line = new CommandLine();
        for (int i = 0; i < arguments.Length; i++)
        {
            string option = arguments[i];
            // Moves the loop's own index, so the loop goes on behind the value: with "--frames 5
            // --offline", i goes from 0 to 1 here and to 2 in the loop. A following option is not
            // taken for a value: "--scene --offline" fails instead of looking for a scene of that
            // name.
            string Value() => ++i < arguments.Length && arguments[i] is not "" && !arguments[i].StartsWith("--", StringComparison.Ordinal)
                ? arguments[i]
                : throw new FormatException($"{option} needs a value.");
            switch (option)
            {
                case "--scene": line.Scene = Value(); break;
                case "--profile": line.Profile = Value(); break;
                case "--size": line.Size = ParseSize(Value()); break;
                case "--frames": line.Frames = ParseCount(Value()); break;
                case "--picture": line.Picture = Value(); break;
                case "--account": line.Account = ParseName(Value()); break;
                case "--offline": line.Offline = true; break;
                case "--headless": line.Headless = true; break;
                default: throw new FormatException($"There is no option '{option}'.");
            }
        }
        // ParseCount refuses 0, so 0 here means that --frames was not given, and then no last
        // frame would come to keep.
        if (line.Picture != null && line.Frames == 0) throw new FormatException("--picture needs --frames.");
        if (line.Picture != null && line.Headless) throw new FormatException("--picture needs a window, and --headless has none.");
        return line;
    }

    /// <summary>As the accounts server takes them.</summary>
    static string ParseName(string text) =>
        text.Trim() is { Length: > 0 and <= LongestName } name && name.All(static c => char.IsLetterOrDigit(c) || c is ' ' or '-') ? name
        : throw new FormatException($"'{text}' is no name for an account: up to {LongestName} letters, digits, blanks and hyphens.");

    static (int, int) ParseSize(string text)
    {
        // Exactly two parts, split at a small x: "1280x720x2" fails here, while "1280x" gets past
        // and fails in ParseCount on its empty right half.
        if (text.Split('x') is not [var left, var right]) throw new FormatException($"'{text}' is no size such as 1280x720.");
        var (width, height) = (ParseCount(left), ParseCount(right));
        return Math.Max(width, height) <= LargestSize ? (width, height) : throw new FormatException($"'{text}' is no size up to {LargestSize}x{LargestSize}.");
    }

    /// <summary>
    /// NumberStyles.None takes digits alone: "-5", "+5", " 5" and "1,000" fail, and so does
    /// 2147483648, which is too large for an int.
    /// </summary>
    static int ParseCount(string text) => int.TryParse(text, NumberStyles.None, CultureInfo.InvariantCulture, out int count) && count > 0
        ? count
        : throw new FormatException($"'{text}' is no number above 0.");
}
