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
    /// <summary>Belongs to no time zone, as the dates made from it are those of the server's clock.</summary>
    public static DateTime m_DateTime = new(1970, 1, 1);
    public static int m_TimeZone = -1;

    static GameTimeAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(GameTimeAPI), "PlumeGame.GameTime", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

    public static int timeZone => m_TimeZone;
    public static void SetTimeZone(int timeZone) => m_TimeZone = timeZone;

    public static void CheckNextDay() => API_CheckNextDay?.Invoke();

    public static void SetServerTime(int time)
    {
        (m_ServerTime, m_LastSystemTime) = (time, (int)Time.realtimeSinceStartup);
        CheckNextDay();
    }

    public static int GetServerTime(bool useTimeZone) => (useTimeZone ? m_TimeZone : 0) + m_ServerTime + (int)Time.realtimeSinceStartup - m_LastSystemTime;

    /// <summary>Days, hours, minutes and seconds.</summary>
    public static Vector4Int SplitTime(int sec)
    {
        sec = Math.Max(0, sec);
        return new Vector4Int(sec / DAY_SECONDS, sec % DAY_SECONDS / HOUR_SECONDS, sec % HOUR_SECONDS / MINUTE_SECONDS, sec % MINUTE_SECONDS);
    }

    public static Vector4Int SplitTime(float sec) => SplitTime((int)sec);

    /// <summary>The last midnight in the server's time zone.</summary>
    public static int GetZeroTimeStamp(int timeStamp) => timeStamp + m_TimeZone - (int)GetDateTimeByTime(timeStamp, true).TimeOfDay.TotalSeconds;

    /// <summary>Seconds until the next midnight; a whole day at midnight itself.</summary>
    public static int GetNow2ZeroTimeSec() => DAY_SECONDS - (int)GetServerDate().TimeOfDay.TotalSeconds;

    public static DateTime GetServerDate() => GetDateTimeByTime(GetServerTime(true), false);
    public static DateTime GetDateTimeByTime(int timeStamp, bool isUseTimeZone) => m_DateTime.AddSeconds(timeStamp + (isUseTimeZone ? m_TimeZone : 0));
    public static Vector4Int GetDayRefreshTime() => SplitTime(GetNow2ZeroTimeSec());

    /// <summary>Monday is 1, Sunday 7.</summary>
    public static int GetWeekByTime(int time) => DayOfWeek(GetDateTimeByTime(time, false));

    /// <summary>Seconds until the next Monday.</summary>
    public static float GetWeekRefreshTime() => (7 - DayOfWeek(GetServerDate())) * DAY_SECONDS + GetNow2ZeroTimeSec();

    public static DateTime GetDateTimeMonthLastDay(DateTime dateTime) =>
        new(dateTime.Year, dateTime.Month, DateTime.DaysInMonth(dateTime.Year, dateTime.Month));

    public static Vector4Int GetMonthRefreshTime()
    {
        DateTime now = GetServerDate();
        return SplitTime((DateTime.DaysInMonth(now.Year, now.Month) - now.Day) * DAY_SECONDS + GetNow2ZeroTimeSec());
    }

    static int DayOfWeek(DateTime date) => date.DayOfWeek == System.DayOfWeek.Sunday ? 7 : (int)date.DayOfWeek;
}
