/*
 * Lets code send a mini-game invitation without naming the class that does it. Static binds to
 * NetWeGame at its first use; sharedInstance is null without an implementation, so check it before
 * calling RequestWeGameInvite.
 */
using System;
using Morvek.Base;

namespace Network.Messages.PlumeGame;

/// <summary>Invitations between players of a mini-game.</summary>
public interface INetWeGame
{
    void RequestWeGameInvite(long uid);

    public static class Static
    {
        public static Func<bool>? API_get_valid;
        public static Func<INetWeGame?>? API_get_sharedInstance;

        static Static() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() =>
            Facade.Bind(typeof(INetWeGame), "Network.Messages.PlumeGame.NetWeGame", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

        public static bool valid => API_get_valid?.Invoke() ?? false;
        public static INetWeGame? sharedInstance => API_get_sharedInstance?.Invoke();
    }
}
