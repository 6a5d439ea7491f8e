using DBConfig;

namespace DBLocale;

public static class TextManager
{
    /// <summary>After an update.</summary>
    public static void RevertAllLocalizedTextFiles() => Texts.Table.Clear();
}
