using DBConfig;

namespace DBLocale;

public static class TextManager
{
    /// <summary>Has the texts read from their file again, when one is next asked for.</summary>
    public static void RevertAllLocalizedTextFiles() => Texts.Table.Clear();
}
