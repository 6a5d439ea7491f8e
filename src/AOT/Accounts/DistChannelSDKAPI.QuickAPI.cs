namespace Morvek.SDK;

public static partial class DistChannelSDKAPI
{
    /// <summary>How the login treats the QuickSDK channel.</summary>
    public static class QuickAPI
    {
        public const string LogName = "@DistChannelSDK.Quick";

        public static bool SupportGuest;
        /// <summary>Builds with this channel sign in through it alone.</summary>
        public static bool ExclusiveLoginMode = true;
    }
}
