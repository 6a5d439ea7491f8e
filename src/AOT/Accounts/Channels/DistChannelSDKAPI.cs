using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

/// <summary>
/// Where the login services of the distribution channels leave what they have told, for the login to find. Most of it lasts for the run only.
/// Secrets never get into the log.
/// </summary>
public partial class DistChannelSDKAPI
{
    public const string LogName = "@DistChannelSDK";

    /// <summary>An empty text removes the value.</summary>
    static bool Put(string key, string? value)
    {
        if (string.IsNullOrEmpty(value)) RuntimePrefs.Remove(key);
        else RuntimePrefs.Set(key, value);
        return !string.IsNullOrEmpty(value);
    }

    static bool Read(string key, out string value)
    {
        bool isThere = RuntimePrefs.TryGetValue(key, out string? text);
        value = text ?? "";
        return isThere;
    }
}
