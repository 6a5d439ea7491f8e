using DBConfig;
using PlumeGame;

/// <summary>What the game forgets when another player signs in.</summary>
public static class GameMain
{
    public static void ExportAPIs() => GameMainAPI.API_ClearCacheData = DBHelper.ClearCacheEx;
}
