using System;
using Engine;
using Morvek.Base;

namespace PlumeGame;

/// <summary>The game server's calendar. The login sets it; from then on this device's clock carries it on. Main thread.</summary>
public class GameTimeAPI
{
    public const int DAY_SECONDS = 86400, HOUR_SECONDS = 3600, MINUTE_SECONDS = 60;

    public static Action? API_CheckNextDay;
    public static int m_ServerTime, m_LastSystemTime;
    /// <summary>For the check of the game-logic module whether a new day has begun.</summary>
    public static int m_CurDay, m_Week = -1;
    public static DateTime m_DateTime = DateTime.UnixEpoch;
    public static int m_TimeZone = -1;

    static GameTimeAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() =>
        Utils.RflxStaticCall(Utils.ext.FindType("PlumeGame.GameTime", AssemblyID.Game_Main, AssemblyID.Assembly_Host), nameof(ExportAPIs));

    public static int timeZone => m_TimeZone;
    public static void SetTimeZone(int timeZone) => m_TimeZone = timeZone;

    public static void CheckNextDay() => API_CheckNextDay?.Invoke();

    // What follows answers neutrally for now.
    public static void SetServerTime(int time) { }
    public static int GetServerTime(bool useTimeZone) => 0;
    /// <summary>Days, hours, minutes and seconds.</summary>
    public static Vector4Int SplitTime(int sec) => default;
    public static Vector4Int SplitTime(float sec) => default;
    public static int GetZeroTimeStamp(int timeStamp) => 0;
    public static int GetNow2ZeroTimeSec() => 0;
    public static DateTime GetServerDate() => m_DateTime;
    public static Vector4Int GetDayRefreshTime() => default;
    /// <summary>Monday is 1, Sunday 7.</summary>
    public static int GetWeekByTime(int time) => 0;
    public static float GetWeekRefreshTime() => 0;
    public static DateTime GetDateTimeMonthLastDay(DateTime dateTime) => default;
    public static Vector4Int GetMonthRefreshTime() => default;
    public static DateTime GetDateTimeByTime(int timeStamp, bool isUseTimeZone) => m_DateTime;
}
