using System;
using Morvek.Base;

namespace PlumeGame;

/// <summary>What the game forgets when another player signs in.</summary>
public static class GameMainAPI
{
    public static Action? API_ClearCacheData;

    static GameMainAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(GameMainAPI), "GameMain", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

    public static void ClearCacheData() => API_ClearCacheData?.Invoke();
}
