using System;
using System.Reflection;
using DBConfig;
using Morvek.Base;
using Morvek.Core.AOT;
using Network.Messages.PlumeGame;

namespace PlumeGame;

/// <summary>The facades of what the game's own code modules implement.</summary>
public static class GameFacades
{
    /// <summary>What the game has no use for is not here: without its class a facade writes an error.</summary>
    static readonly Action[] s_binders =
    [
        DBCacheAPI.ExportAPIs,
        DBHelperAPI.ExportAPIs,
        CommonUtilsAPI.ExportAPIs,
        GameMainAPI.ExportAPIs,
        GameTimeAPI.ExportAPIs,
        IGameSettings.ExportAPIs,
        SystemUIBaseAPI.ExportAPIs,
        IGameSceneManagerAPI.Static.ExportAPIs,
        LevelLoadingStateBase.ExportAPIs,
        StartupStateAPI.ExportAPIs,
        Network.NetProtoBridge.ExportAPIs,
        // From here on they listen to the game server, which needs the messages.
        NetReconnectorAPI.ExportAPIs,
        INetPlayer.Static.ExportAPIs,
        IGuideSystem.Static.ExportAPIs,
    ];

    /// <summary>
    /// Once the game's code is loaded. A facade that somebody asked earlier found nothing then, and would stay empty for the whole run.
    /// </summary>
    public static void Bind()
    {
        foreach (Action bind in s_binders)
        {
            // One that nobody has asked before binds itself by this look at it.
            if (!HasFunctions(bind.Method.DeclaringType!)) Utils.PCall(bind);
        }
    }

    static bool HasFunctions(Type facade) => Array.Exists(
        facade.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic),
        static field => !field.IsInitOnly && field.GetValue(null) is Delegate or Delegate[]);
}
