namespace Engine;

public static partial class Application
{
    public delegate void AdvertisingIdentifierCallback(string advertisingId, bool trackingEnabled, string errorMessage);

    /// <summary>False when the platform has no such identifier; then no answer comes.</summary>
    public static bool RequestAdvertisingIdentifierAsync(AdvertisingIdentifierCallback callback)
    {
        if (!isMobilePlatform) return false;
        var answers = s_profile.Permissions;
        HostAnswers.After(1 + answers.DelayFrames, () => callback(answers.AdvertisingId, answers.AdvertisingId != "", ""));
        return true;
    }
}
