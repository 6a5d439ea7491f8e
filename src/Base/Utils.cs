using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Globalization;
using System.Numerics;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Threading;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>
/// What everything in the framework shares: the global clock, the main thread, types and members by name, guarded calls.
/// </summary>
public static partial class Utils
{
    const int WaitSliceMS = 1000, SlicesPerReport = 30, MaxReportedSlice = 180;

    static readonly HostStopwatch s_globalTimer = StartClock();
    static readonly ConcurrentDictionary<Type, Type[]> s_typeGenericArgumentsLookup = new();

    static readonly Lock s_randLock = new();
    static Random s_rand = new();
    static volatile int s_mainThreadId;
    static volatile bool s_hasMainThreadId;
    static volatile Func<WaitHandle, bool>? s_waitTimeoutHandler;
    [ThreadStatic] static int s_disableReflectionErrorCheck;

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

    public static void MemSet(byte[] array, byte value) => Array.Fill(array, value);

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
    public static int GetSystemTicksMS() => (int)s_globalTimer.ElapsedMilliseconds;

    public static long GetSystemTicksMS64() => s_globalTimer.ElapsedMilliseconds;

    public static int GetSystemTicksSec() => (int)GetSystemTicksSec64();

    public static long GetSystemTicksSec64() => s_globalTimer.ElapsedMilliseconds / 1000;

    /// <summary>Running time in units of 100 ns.</summary>
    public static long GetSystemTicks() => s_globalTimer.ElapsedTicks;

    /// <summary>Stops the global clock while the application is paused; false when it stood already.</summary>
    public static bool PauseGlobalTimer()
    {
        if (!s_globalTimer.IsRunning) return false;
        s_globalTimer.Stop();
        return true;
    }

    public static bool ResumeGlobalTimer()
    {
        if (s_globalTimer.IsRunning) return false;
        s_globalTimer.Start();
        return true;
    }

    public static bool IsGlobalTimerRunning() => s_globalTimer.IsRunning;

    public static string GetFormatedLocalTime() =>
        DateTime.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);

    public static long NowUnixTimeMS() => DateTimeOffset.UtcNow.ToUnixTimeMilliseconds();

    public static long UnixTimeMSToTicks(long ms) => ms * TimeSpan.TicksPerMillisecond;

    public static DateTime UnixTimeMSToDateTime(long ms) => UnixTimeTicksToDateTime(UnixTimeMSToTicks(ms));

    public static DateTime UnixTimeTicksToDateTime(long ticks) => DateTime.UnixEpoch.AddTicks(ticks).ToLocalTime();

    public static float TimeMSToSec(int ms) => ms / 1000f;

    public static float TimeMSToSec(long ms) => ms / 1000f;

    public static int TimeSecToMS(float s) => (int)(s * 1000);

    public static long TimeSecToMS64(float s) => (long)(s * 1000);

    /// <summary>Seeds the shared random numbers; the same seed gives the same sequence. Any thread may draw.</summary>
    public static void SRand(int seed)
    {
        lock (s_randLock) s_rand = new Random(seed);
    }

    public static int Rand()
    {
        lock (s_randLock) return s_rand.Next();
    }

    /// <summary>A number from 0 to max - 1.</summary>
    public static int Rand(int max)
    {
        lock (s_randLock) return s_rand.Next(max);
    }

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

    /// <summary>
    /// Runs the action on the main thread: at once when that is the caller, else queued. Then the call blocks for so many
    /// seconds, until it is done when negative, not at all when 0.
    /// </summary>
    public static void CallOnMainThread(Action? action, float timeout = -1)
    {
        if (action == null) return;
        if (CheckForMainThread()) PCall(action);
        else MainDispatcher.Queue(action).Wait(float.IsNaN(timeout) ? 0 : timeout);
    }

    /// <summary>Runs the function on the main thread and returns its result; the default value when it fails.</summary>
    public static T? CallOnMainThread<T>(Func<T>? function)
    {
        if (function == null || CheckForMainThread()) return PRCall<T?>(function, default);
        return Result(MainDispatcher.Queue(function));
    }

    /// <summary>Runs the action off the main thread: queued for a worker when the caller is the main thread, else at once.</summary>
    public static void CallOnThread(Action? action, bool waitDone = false)
    {
        if (action == null) return;
        if (!CheckForMainThread()) PCall(action);
        else WorkerPool.Shared.Queue(action).Wait(waitDone ? -1 : 0);
    }

    /// <summary>Runs the function off the main thread and returns its result; the default value when it fails.</summary>
    public static T? CallOnThread<T>(Func<T>? function)
    {
        if (function == null || !CheckForMainThread()) return PRCall<T?>(function, default);
        return Result(WorkerPool.Shared.Queue(function));
    }

    /// <summary>
    /// Waits until the handle is signalled; false when the time ran out or the time-out handler gave up. Every half a minute
    /// the handler is asked, and the first waits are reported with the caller's position.
    /// </summary>
    public static bool HandleWaitOne(
        WaitHandle? handle, int millisecondsTimeout = Timeout.Infinite, [CallerMemberName] string memberName = "",
        [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
    {
        if (handle == null) return true;
        int left = millisecondsTimeout;
        for (int n = 1; ; n++)
        {
            int slice = millisecondsTimeout < 0 ? WaitSliceMS : Math.Min(left, WaitSliceMS);
            if (handle.WaitOne(slice)) return true;
            if (n % SlicesPerReport == 0)
            {
                if (!PRCall(s_waitTimeoutHandler, handle, true)) return false;
                if (n <= MaxReportedSlice)
                    ULogFile.Shared.instance.Log("WaitHandle.WaitOne timeout! ({0})\n{1}\n{2}:({3})", n, memberName, sourceFilePath, sourceLineNumber);
            }
            if (millisecondsTimeout >= 0 && (left -= slice) < 1) return false;
        }
    }

    /// <summary>Installs what decides, by returning false, to give up a long wait; returns the one before.</summary>
    public static Func<WaitHandle, bool>? SetWaitTimeoutHandler(Func<WaitHandle, bool>? handler)
    {
        Func<WaitHandle, bool>? previous = s_waitTimeoutHandler;
        s_waitTimeoutHandler = handler;
        ULogFile.Shared.instance.Log("SetWaitTimeoutHandler: {0}", handler);
        return previous;
    }

    static T? Result<T>(WorkerTask<T> task)
    {
        task.Wait();
        return task.result;
    }

    /// <summary>Whether the calling thread is the main thread, which its first own call records.</summary>
    public static bool CheckForMainThread()
    {
        int id = Environment.CurrentManagedThreadId;
        if (s_hasMainThreadId) return s_mainThreadId == id;
        if (Thread.CurrentThread.IsBackground || !MainThread.IsCurrent) return false;
        s_mainThreadId = id;
        s_hasMainThreadId = true;
        Debug.Log($"Save current main thread id: {id}");
        return true;
    }

    /// <summary>Records the calling thread as the main thread; false when it is another one.</summary>
    public static bool SaveMainThreadId()
    {
        if (CheckForMainThread()) return true;
        Debug.Log("Save main thread id failed.");
        return false;
    }

    /// <summary>The id of the main thread when that is the caller; any other thread gets 1 and an error on the console.</summary>
    public static int GetMainThreadId()
    {
        if (CheckForMainThread()) return s_mainThreadId;
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        Debug.LogError("Get main thread id failed!");
        return 1;
    }

    /// <summary>As <see cref="GetMainThreadId"/>; false and -1 before the main thread is known.</summary>
    public static bool TryGetMainThreadId(out int id)
    {
        bool isKnown = s_hasMainThreadId;
        id = isKnown ? GetMainThreadId() : -1;
        return isKnown;
    }

    // Types are found by full name among the loaded modules, see TypeSearch. Before that the hooks are asked.

    /// <summary>Answers a search by returning true, also when it found no type.</summary>
    public delegate (bool answered, Type? type) FindTypeHook(string typeName, string? assemblyName);

    /// <inheritdoc cref="FindTypeHook"/>
    public delegate (bool answered, Type? type) FindTypeInAssemblyHook(string typeName, Assembly? assembly);

    /// <summary>Asked in order before the search; the built-in resolver comes first and answers everything.</summary>
    public static event FindTypeHook? findTypeHook = static (typeName, assemblyName) => (true, TypeSearch.Find(typeName, TypeSearch.ModulesOf(assemblyName)));

    public static event FindTypeInAssemblyHook? findTypeInAssemblyHook;

    /// <summary>Finds a type in the modules of a name, or in all when there is none.</summary>
    public static Type? FindType(string typeName, string? assemblyName = null)
    {
        if (typeName == "") return null;
        foreach (FindTypeHook hook in Delegate.EnumerateInvocationList(findTypeHook))
        {
            (bool answered, Type? type) = PRCall(hook.Invoke, typeName, assemblyName, default);
            if (answered) return type;
        }
        return TypeSearch.Find(typeName, assemblyName);
    }

    /// <summary>Finds a type in one module; without a module only where no search is needed.</summary>
    public static Type? FindTypeInAssembly(string typeName, Assembly? assembly = null)
    {
        if (typeName == "") return null;
        foreach (FindTypeInAssemblyHook hook in Delegate.EnumerateInvocationList(findTypeInAssemblyHook))
        {
            (bool answered, Type? type) = PRCall(hook.Invoke, typeName, assembly, default);
            if (answered) return type;
        }
        return TypeSearch.FindIn(assembly, typeName);
    }

    public static Type? FindTypeInAssembly(string typeName, Assembly? assembly1, Assembly? assembly2) =>
        FindTypeInAssembly(typeName, assembly1) ?? (assembly2 == assembly1 ? null : FindTypeInAssembly(typeName, assembly2));

    public static Type? FindTypeInAssembly(string typeName, Assembly? assembly1, Assembly? assembly2, Assembly? assembly3) =>
        FindTypeInAssembly(typeName, assembly1, assembly2) ?? (assembly3 == assembly2 ? null : FindTypeInAssembly(typeName, assembly3));

    /// <summary>The name without namespace and enclosing type; a generic type's keeps its `n.</summary>
    public static string? GetTypeName(Type? type) => type?.Name;

    /// <summary>The type's generic arguments in a shared array, which callers must not change.</summary>
    public static Type[]? GetGenericArgumentsFromCache(Type? type) =>
        type == null ? null : s_typeGenericArgumentsLookup.GetOrAdd(type, static type => type.GetGenericArguments());

    // The Rflx operations reach members by name. What they do not find goes to the log, see DisableRflxErrorScope; failures inside the
    // member pass to the caller.

    /// <summary>The value of a static field or property.</summary>
    public static object? RflxGetValue(string typeName, string memberName, string? assemblyName = null)
    {
        if (MemberAccess.TryGetValue(FindType(typeName, assemblyName), memberName, null, out object? value)) return value;
        ReportMissing($"RflxGetValue( \"{typeName}\", \"{memberName}\", \"{assemblyName}\" ) failed!");
        return null;
    }

    /// <summary>The value of a static member of the type, or without a type of a member of the owner.</summary>
    public static object? RflxGetValue(Type? type, string memberName, object? owner = null)
    {
        if (type != null) owner = null;
        if (MemberAccess.TryGetValue(type ?? owner?.GetType(), memberName, owner, out object? value)) return value;
        ReportMissing($"RflxGetValue( \"{type?.FullName ?? "null"}\", \"{memberName}\", \"{owner ?? "null"}\" ) failed!");
        return null;
    }

    public static bool RflxSetValue(string typeName, string memberName, object? value, string? assemblyName = null) =>
        RflxSetValue(FindType(typeName, assemblyName), memberName, value);

    /// <summary>Sets a static member of the type, or without a type a member of the owner; converts the value when it has to.</summary>
    public static bool RflxSetValue(Type? type, string memberName, object? value, object? owner = null)
    {
        if (type != null) owner = null;
        if (MemberAccess.TrySetValue(type ?? owner?.GetType(), memberName, value, owner)) return true;
        string call = $"RflxSetValue( \"{type?.FullName ?? "null"}\", \"{memberName}\", {value ?? "null"}";
        ReportMissing($"{call} ) failed!", $"{call}, {owner ?? "null"} ) failed!");
        return false;
    }

    public static object? RflxStaticCall(string typeName, string funcName, object?[]? parameters = null, string? assemblyName = null)
    {
        if (MemberAccess.FindMethod(FindType(typeName, assemblyName), funcName, MemberAccess.Static | BindingFlags.DeclaredOnly, parameters) is { } method)
            return method.Invoke(null, parameters);
        ReportMissing($"RflxStaticCall( \"{typeName}\", \"{funcName}\", {parameters?.ToString() ?? "null"}, \"{assemblyName}\" ) failed!");
        return null;
    }

    public static object? RflxStaticCall(Type? type, string funcName, object?[]? parameters = null)
    {
        if (MemberAccess.FindMethod(type, funcName, MemberAccess.Static | BindingFlags.DeclaredOnly, parameters) is { } method)
            return method.Invoke(null, parameters);
        ReportMissing($"RflxStaticCall( \"{type?.FullName ?? "null"}\", \"{funcName}\", {parameters?.ToString() ?? "null"} ) failed!");
        return null;
    }

    public static object? RflxCall(object? owner, string funcName, object?[]? parameters = null)
    {
        if (owner == null) return null;
        if (MemberAccess.FindMethod(owner.GetType(), funcName, MemberAccess.Instance, parameters) is { } method) return method.Invoke(owner, parameters);
        ReportMissing($"RflxCall( \"{owner.GetType().FullName}\", \"{funcName}\", {parameters?.ToString() ?? "null"} ) failed!");
        return null;
    }

    /// <summary>
    /// Around look-ups of members that may be missing: inside one scope a miss is a warning, inside two it is not reported. It
    /// counts for the calling thread.
    /// </summary>
    public struct DisableRflxErrorScope : IDisposable
    {
        int step;

        public DisableRflxErrorScope(bool condition)
        {
            step = condition ? 1 : 0;
            s_disableReflectionErrorCheck += step;
        }

        public void Dispose()
        {
            s_disableReflectionErrorCheck -= step;
            step = 0;
        }
    }

    static void ReportMissing(string error, string? warning = null)
    {
        if (s_disableReflectionErrorCheck > 1) return;
        if (s_disableReflectionErrorCheck == 0 && !UDebug.enabled) ULogFile.Shared.instance.LogError(error);
        else ULogFile.Shared.instance.LogWarning(warning ?? error);
    }
}
