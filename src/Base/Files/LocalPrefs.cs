using System;
using System.Threading;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Small settings that last. They go to the engine's preferences; the launcher can put itself in front with <see cref="hooks"/>. Of a hook that
/// fails the log tells, and the engine's preferences serve the call.
/// </summary>
public static class LocalPrefs
{
    static int s_depth;

    /// <summary>The launcher's functions, assigned once and together. Where one is null, the engine's preferences serve the operation.</summary>
    public static Hooks hooks;

    /// <summary>How many operations run at the moment.</summary>
    public static int depth => Volatile.Read(ref s_depth);

    public static bool HasKey(string key) => Run(hooks.HasKey is { } hook ? () => hook(key) : null, () => PlayerPrefs.HasKey(key));
    public static void DeleteKey(string key) => Run(hooks.DeleteKey is { } hook ? () => hook(key) : null, () => PlayerPrefs.DeleteKey(key));
    public static void DeleteAll() => Run(hooks.DeleteAll, PlayerPrefs.DeleteAll);

    /// <summary>Writes the settings to the disk; before this call none of them is there.</summary>
    public static void Save() => Run(hooks.Save, PlayerPrefs.Save);

    public static void SetInt(string key, int value) =>
        Run(hooks.SetInt is { } hook ? () => hook(key, value) : null, () => PlayerPrefs.SetInt(key, value));

    public static void SetFloat(string key, float value) =>
        Run(hooks.SetFloat is { } hook ? () => hook(key, value) : null, () => PlayerPrefs.SetFloat(key, value));

    public static void SetString(string key, string value) =>
        Run(hooks.SetString is { } hook ? () => hook(key, value) : null, () => PlayerPrefs.SetString(key, value));

    public static int GetInt(string key, int defaultValue = 0) =>
        Run(hooks.GetInt is { } hook ? () => hook(key, defaultValue) : null, () => PlayerPrefs.GetInt(key, defaultValue));

    public static float GetFloat(string key, float defaultValue = 0) =>
        Run(hooks.GetFloat is { } hook ? () => hook(key, defaultValue) : null, () => PlayerPrefs.GetFloat(key, defaultValue));

    public static string GetString(string key, string defaultValue = "") =>
        Run(hooks.GetString is { } hook ? () => hook(key, defaultValue) : null, () => PlayerPrefs.GetString(key, defaultValue));

    static void Run(Action? hook, Action engine) => Run(hook == null ? null : () => { hook(); return true; }, () => { engine(); return true; });

    static T Run<T>(Func<T>? hook, Func<T> engine)
    {
        using InvokeGuard guard = InvokeGuard.Scope();
        try
        {
            if (hook != null) return hook();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        return engine();
    }

    public struct Hooks
    {
        public Action? DeleteAll, Save;
        public Func<string, bool>? HasKey;
        public Action<string>? DeleteKey;
        public Action<string, int>? SetInt;
        public Action<string, float>? SetFloat;
        public Action<string, string>? SetString;
        public Func<string, int, int>? GetInt;
        public Func<string, float, float>? GetFloat;
        public Func<string, string, string>? GetString;
    }

    /// <summary>Counts an operation in <see cref="depth"/> until the end of a block.</summary>
    public struct InvokeGuard : IDisposable
    {
        bool _isOpen;

        public static InvokeGuard Scope()
        {
            Interlocked.Increment(ref s_depth);
            return new InvokeGuard { _isOpen = true };
        }

        public void Dispose()
        {
            if (_isOpen) Interlocked.Decrement(ref s_depth);
            _isOpen = false;
        }
    }
}
