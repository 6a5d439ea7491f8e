/*
 * Exposes the player's payment figures through an interface. Static binds its delegates to
 * NetRecharge at its first use, and sharedInstance then leads to the figures.
 */
using System;
using Morvek.Base;

namespace Network.Messages.PlumeGame;

/// <summary>What the player has paid.</summary>
public interface INetRecharge
{
    int vipLevel { get; }
    int vipExp { get; }
    int totalRecharge { get; }

    public static class Static
    {
        public static Func<bool>? API_get_valid;
        public static Func<INetRecharge?>? API_get_sharedInstance;

        static Static() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() =>
            Facade.Bind(typeof(INetRecharge), "Network.Messages.PlumeGame.NetRecharge", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

        public static bool valid => API_get_valid?.Invoke() ?? false;
        /// <summary>
        /// Asked anew on each read, so nothing here holds on to an old instance.
        /// </summary>
        public static INetRecharge? sharedInstance => API_get_sharedInstance?.Invoke();
    }
}
