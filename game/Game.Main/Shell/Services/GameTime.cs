/*
 * Fills the slot that compares the server's day number with the last one noted, so that further
 * calls on the same day do nothing.
 */
using Morvek.Base;

namespace PlumeGame;

/// <summary>Notes when a new day of the game server begins.</summary>
public static class GameTime
{
    public static void ExportAPIs() => GameTimeAPI.API_CheckNextDay = static () =>
    {
        // Whole division: the number changes only when server time crosses a multiple of
        // DAY_SECONDS.
        int day = GameTimeAPI.GetServerTime(true) / GameTimeAPI.DAY_SECONDS;
        if (day == GameTimeAPI.m_CurDay) return;
        GameTimeAPI.m_CurDay = day;
        GameTimeAPI.m_Week = GameTimeAPI.GetWeekByTime(GameTimeAPI.GetServerTime(true));
        ULogFile.Shared.instance.Log("A new day of the server: {0}", GameTimeAPI.GetServerDate());
    };
}
