/*
 * Gives lower layers the manager as an interface: the nested Static class has it looked up by name
 * at first use and asks the bound function for the instance.
 */
using System;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Offers of the shop that the game shows by itself.</summary>
public interface IADPushManager
{
    void ADPush(string typename);
    void Push();
    void Push(int id);

    public static class Static
    {
        public static Func<bool>? API_get_valid;
        public static Func<IADPushManager?>? API_get_sharedInstance;

        static Static() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() => Facade.Bind(typeof(IADPushManager), "PlumeGame.ADPushManager", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

        public static bool valid => API_get_valid?.Invoke() ?? false;
        /// <summary>
        /// Null while unbound, or when the function has no instance to give.
        /// </summary>
        public static IADPushManager? sharedInstance => API_get_sharedInstance?.Invoke();
    }
}
