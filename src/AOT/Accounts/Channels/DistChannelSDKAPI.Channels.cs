namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    public class Channel<TSelf>
    {
        /// <summary>The channel's group in the log: its class without "API".</summary>
        public static readonly string LogName = $"{DistChannelSDKAPI.LogName}.{typeof(TSelf).Name.Replace("API", "").TrimEnd('_')}";
    }

    /// <summary>A channel that a build can sign in through.</summary>
    public class LoginChannel<TSelf> : Channel<TSelf>
    {
        public static bool SupportGuest;
        /// <summary>Builds with this channel sign in through it alone.</summary>
        public static bool ExclusiveLoginMode = true;
    }

    public class QuickAPI : LoginChannel<QuickAPI>;

    public class QuickGameAPI : LoginChannel<QuickGameAPI>;

    public class TovarAPI : LoginChannel<TovarAPI>;
}
