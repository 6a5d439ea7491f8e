/*
 * Gives access to the player's data without naming the class that holds it. Static binds to
 * NetPlayer at its first use; callers then go from sharedInstance to GetPlayerData and must expect
 * null from either.
 */
using System;
using Morvek.Base;
using PlumeGame;

namespace Network.Messages.PlumeGame;

/// <summary>What the game server said about the player.</summary>
public interface INetPlayer
{
    PlayerDataBase? GetPlayerData();

    public static class Static
    {
        public static Func<bool>? API_get_valid;
        public static Func<INetPlayer?>? API_get_sharedInstance;

        static Static() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() =>
            Facade.Bind(typeof(INetPlayer), "Network.Messages.PlumeGame.NetPlayer", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

        public static bool valid => API_get_valid?.Invoke() ?? false;
        public static INetPlayer? sharedInstance => API_get_sharedInstance?.Invoke();
    }
}
