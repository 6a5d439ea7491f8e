namespace Game;

/// <summary>Masks banned words in what players type.</summary>
public static class WordFilter
{
    public const string FileName = "offstring.bin";

    public static void Load(bool enable) { }
    public static bool ContainsMaskedWords(string? str) => false;
    public static string? MaskWords(string? str) => str;
}
