using System;
using System.Collections.Generic;
using System.Globalization;
using System.Numerics;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>
/// What everything in the framework shares: the global clock, the main thread, types and members by name, guarded calls.
/// </summary>
public static partial class Utils
{
    static readonly DateTime _epoch = DateTime.UnixEpoch;
    static readonly long _epochTicks = _epoch.Ticks;
    static readonly long _startupTicksMS = NowUnixTimeMS();
    static readonly HostStopwatch _globalTimer = StartClock();
    static Random _rand = new((int)_startupTicksMS);

    static HostStopwatch StartClock()
    {
        var timer = new HostStopwatch();
        timer.Start();
        return timer;
    }

    /// <summary>What upper layers hang their own look-ups on, as extension methods.</summary>
    public sealed class Extensions
    {
        internal Extensions() { }
    }

    public static Extensions ext { get; } = new();

    /// <summary>Equality by identity, for objects whose own equality says something else.</summary>
    public sealed class ObjectEqualityComparer : IEqualityComparer<object>
    {
        public new bool Equals(object? x, object? y) => ReferenceEquals(x, y);

        public int GetHashCode(object obj) => obj.GetHashCode();
    }

    public static ObjectEqualityComparer referenceEqualityComparer { get; } = new();

    public static void Swap<T>(ref T a, ref T b) => (a, b) = (b, a);

    /// <summary>Exchanges two entries of a list or array; false when they are the same or one does not exist.</summary>
    public static bool Swap<T>(IList<T> list, int a, int b)
    {
        int count = list.Count;
        if (a == b || (uint)a >= (uint)count || (uint)b >= (uint)count) return false;
        (list[a], list[b]) = (list[b], list[a]);
        return true;
    }

    public static void MemSet(byte[] array, byte value)
    {
        ArgumentNullException.ThrowIfNull(array);
        array.AsSpan().Fill(value);
    }

    /// <summary>The first four characters as the bytes of a number; missing ones are 0.</summary>
    public static int FourCC(string? s, bool bigEndian = false)
    {
        int code = 0;
        for (int i = 0; i < 4 && i < s?.Length; i++) code |= (byte)s[i] << 8 * (bigEndian ? 3 - i : i);
        return code;
    }

    /// <summary>The smallest power of two that is not below the size; 0 for sizes below 1.</summary>
    public static int AlignToBlock(int size) => MathLib.CeilPowerOfTwo(size);

    public static bool IsBlockAligned(int size) => BitOperations.IsPow2(size);

    // PCall and PRCall guard the places where callbacks of others are called: a failure goes to the log, under the given group,
    // and no further.

    public static void PCall(Action? action, string? logGroupName = null)
    {
        try
        {
            action?.Invoke();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(logGroupName, e);
        }
    }

    [Overloads(8)]
    public static void PCall<T1>(Action<T1>? action, T1 arg1, string? logGroupName = null)
    {
        try
        {
            action?.Invoke(arg1);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(logGroupName, e);
        }
    }

    /// <summary>The function's result, or the default value when it is missing or fails.</summary>
    public static TResult PRCall<TResult>(Func<TResult>? function, TResult defaultValue, string? logGroupName = null)
    {
        try
        {
            return function == null ? defaultValue : function();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(logGroupName, e);
            return defaultValue;
        }
    }

    /// <inheritdoc cref="PRCall{TResult}"/>
    [Overloads(8)]
    public static TResult PRCall<T1, TResult>(Func<T1, TResult>? function, T1 arg1, TResult defaultValue, string? logGroupName = null)
    {
        try
        {
            return function == null ? defaultValue : function(arg1);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(logGroupName, e);
            return defaultValue;
        }
    }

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

    /// <summary>
    /// Sets a value until it is disposed. A null that stood there before is not put back, and failures of the getter and the
    /// setter are swallowed.
    /// </summary>
    public struct ScopedRevert<T> : IDisposable
    {
        readonly Action<T>? _setter;
        SafeValue<T> _oldValue;

        /// <summary>A scope that does nothing.</summary>
        public ScopedRevert(T dummy)
        {
        }

        public ScopedRevert(T newValue, Func<T> getter, Action<T> setter)
        {
            try
            {
                T old = getter();
                setter(newValue);
                _setter = setter;
                _oldValue = old;
            }
            catch (Exception)
            {
                _oldValue = SafeValue<T>.Empty;
            }
        }

        public void Dispose()
        {
            if (!_oldValue.HasValue) return;
            try
            {
                _setter!(_oldValue.Value);
            }
            catch (Exception)
            {
                // The scope may end because of a failure, which one of the setter must not hide.
            }
            _oldValue = SafeValue<T>.Empty;
        }
    }
}
