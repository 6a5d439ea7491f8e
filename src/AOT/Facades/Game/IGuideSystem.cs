/*
 * Hands out the guide of the game-logic module as an interface: the nested Static class binds its
 * two delegate fields by name, at its first use or when GameFacades.Bind finds them empty.
 */
using System;
using Morvek.Base;

namespace PlumeGame;

/// <summary>The guide that leads new players.</summary>
public interface IGuideSystem
{
    bool IsOn { get; set; }
    void GuideInit();
    void EditorExcuteGuide(int id);
    bool IsNewPlayer();
    void TriggerNewPlayerGuide();

    public static class Static
    {
        public static Func<bool>? API_get_valid;
        public static Func<IGuideSystem?>? API_get_sharedInstance;

        static Static() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() => Facade.Bind(typeof(IGuideSystem), "PlumeGame.GuideSystem", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

        public static bool valid => API_get_valid?.Invoke() ?? false;
        /// <summary>
        /// Null while unbound, so test it before use.
        /// </summary>
        public static IGuideSystem? sharedInstance => API_get_sharedInstance?.Invoke();
    }
}
