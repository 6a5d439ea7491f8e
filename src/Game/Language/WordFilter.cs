/*
 * Masks banned words through one shared filter that both checks use. The first check loads the
 * filter with filtering on, unless Load was called earlier. Only the first Load counts, because
 * later calls log a line and return.
 */
using Morvek.Base;

namespace Game;

/// <summary>Masks banned words in what players type.</summary>
public static class WordFilter
{
    public const string FileName = "offstring.bin";

    static BinaryWordFilter? s_sharedInstance;

    /// <summary>Without its file, no word is banned.</summary>
    public static BinaryWordFilter sharedInstance
    {
        get
        {
            if (s_sharedInstance == null) Load(true);
            return s_sharedInstance!;
        }
    }

    /// <param name="enable">False bans nothing.</param>
    public static void Load(bool enable)
    {
        if (s_sharedInstance != null)
        {
            ULogFile.Shared.instance.Log("WordFilter has already beed loaded.");
            return;
        }
        // The instance is stored before its file is read, so a failed read is not repeated at the
        // next check.
        s_sharedInstance = new BinaryWordFilter();
        string path = StringUtils.CombinePath(ProjectPath.GetAssetRoot(), FileName);
        // With enable false the short circuit skips the file and still yields true.
        bool succeeded = !enable || s_sharedInstance.Load(path, FileName);
        ULogFile.Shared.instance.Log("WordFilter load: '{0}', succeeded: {1}, nodeCount: {2}", path, succeeded, s_sharedInstance.GetNodeCount());
    }

    public static bool ContainsMaskedWords(string? str) => sharedInstance.CountOfMaskedWords(str) > 0;
    public static string? MaskWords(string? str) => sharedInstance.MaskWords(str, out _);
}
