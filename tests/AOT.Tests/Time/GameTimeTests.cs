/*
 * Checks the server clock kept behind static GameTimeAPI calls, and the countdowns and splits
 * worked out from it. The first two tests set time and zone before they ask, since both are shared
 * static state. Time is moved on by stepping the test host, not by waiting.
 */
using System;
using Morvek.Base;
using PlumeGame;

namespace Morvek.Tests;

public sealed class GameTimeTests
{
    public GameTimeTests() => TestHost.Get();

    [Fact]
    public void The_servers_clock_goes_on_with_the_devices()
    {
        GameTimeAPI.SetServerTime(1000);
        GameTimeAPI.SetTimeZone(3600);
        for (int i = 0; i < 8; i++) TestHost.Get().Step(0.5);
        // Eight steps of 0.5 make 4 seconds, so 1004 is expected, give or take one for rounding.
        Assert.InRange(GameTimeAPI.GetServerTime(false), 1003, 1005);
        Assert.Equal(3600, GameTimeAPI.GetServerTime(true) - GameTimeAPI.GetServerTime(false));
        Assert.Equal(86400, GameTimeAPI.GetZeroTimeStamp(100000));
    }

    /// <summary>In the server's own zone; the device's plays no part.</summary>
    [Theory]
    [InlineData("2024-02-10 12:00:00", 43200, "1 12:00:00", "19 12:00:00")]
    [InlineData("2024-02-12 00:00:00", 86400, "7 00:00:00", "18 00:00:00")]
    [InlineData("2024-12-31 23:59:50", 10, "5 00:00:10", "0 00:00:10")]
    public void Days_weeks_and_months_end_when_they_should(string now, int toMidnight, string toMonday, string toMonth)
    {
        GameTimeAPI.SetTimeZone(0);
        GameTimeAPI.SetServerTime((int)(DateTime.Parse(now) - DateTime.UnixEpoch).TotalSeconds);
        // The countdowns may already have lost a second since the clock was set, never gained one.
        Assert.InRange(GameTimeAPI.GetNow2ZeroTimeSec(), toMidnight - 1, toMidnight);
        Assert.InRange(GameTimeAPI.GetWeekRefreshTime(), Seconds(toMonday) - 1, Seconds(toMonday));
        Vector4Int month = GameTimeAPI.GetMonthRefreshTime();
        Assert.InRange(((month.x * 24 + month.y) * 60 + month.z) * 60 + month.w, Seconds(toMonth) - 1, Seconds(toMonth));
    }

    /// <summary>
    /// TimeSpan wants a dot between days and hours: "1 12:00:00" becomes "1.12:00:00", or 129600
    /// seconds.
    /// </summary>
    static int Seconds(string time) => (int)TimeSpan.Parse(time.Replace(' ', '.')).TotalSeconds;

    [Fact]
    public void Durations_split_and_sunday_is_the_seventh_day()
    {
        Assert.Equal((new Vector4Int(1, 1, 1, 1), default), (GameTimeAPI.SplitTime(90061), GameTimeAPI.SplitTime(-5f)));
        // Second 0 fell on a Thursday, day 4; 259200 is three days on, a Sunday, and gives 7
        // rather than 0.
        Assert.Equal((4, 7), (GameTimeAPI.GetWeekByTime(0), GameTimeAPI.GetWeekByTime(259200)));
    }
}
