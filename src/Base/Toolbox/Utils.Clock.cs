using System;
using System.Globalization;

namespace Morvek.Base;

partial class Utils
{
    /// <summary>Milliseconds of running time; wraps to negative values after 24.8 days.</summary>
    public static int GetSystemTicksMS() => (int)_globalTimer.ElapsedMilliseconds;

    public static long GetSystemTicksMS64() => _globalTimer.ElapsedMilliseconds;

    public static int GetSystemTicksSec() => (int)GetSystemTicksSec64();

    public static long GetSystemTicksSec64() => _globalTimer.ElapsedMilliseconds / 1000;

    /// <summary>Running time in units of 100 ns.</summary>
    public static long GetSystemTicks() => _globalTimer.ElapsedTicks;

    /// <summary>Stops the global clock while the application is paused; false when it stood already.</summary>
    public static bool PauseGlobalTimer()
    {
        if (!_globalTimer.IsRunning) return false;
        _globalTimer.Stop();
        return true;
    }

    public static bool ResumeGlobalTimer()
    {
        if (_globalTimer.IsRunning) return false;
        _globalTimer.Start();
        return true;
    }

    public static bool IsGlobalTimerRunning() => _globalTimer.IsRunning;

    public static string GetFormatedLocalTime() =>
        DateTime.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);

    public static long NowUnixTimeMS() => (DateTime.UtcNow.Ticks - _epochTicks) / TimeSpan.TicksPerMillisecond;

    public static long UnixTimeMSToTicks(long ms) => ms * TimeSpan.TicksPerMillisecond;

    public static DateTime UnixTimeMSToDateTime(long ms) => UnixTimeTicksToDateTime(UnixTimeMSToTicks(ms));

    public static DateTime UnixTimeTicksToDateTime(long ticks) => _epoch.AddTicks(ticks).ToLocalTime();

    public static float TimeMSToSec(int ms) => ms * 0.001f;

    public static float TimeMSToSec(long ms) => ms * 0.001f;

    public static int TimeSecToMS(float s) => (int)(s * 1000);

    public static long TimeSecToMS64(float s) => (long)(s * 1000);

    /// <summary>Seeds the shared random numbers; the same seed gives the same sequence.</summary>
    public static void SRand(int seed) => _rand = new Random(seed);

    public static int Rand() => _rand.Next();

    /// <summary>A number from 0 to max - 1.</summary>
    public static int Rand(int max) => _rand.Next(max);
}
