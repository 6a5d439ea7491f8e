using System;
using System.Reflection;
using Engine;

namespace Morvek.Base;

/// <summary>Short ways into the engine that the whole framework uses.</summary>
public static partial class EngineUtils
{
    /// <summary>The camera that shows the game.</summary>
    public static Camera? mainCamera => Application.isPlaying && CameraTracker.sharedInstance is { } tracker && tracker ? tracker.main : Camera.main;

    /// <summary>What upper layers hang their own helpers on, as extension methods.</summary>
    public sealed class Extensions
    {
        internal Extensions() { }
    }

    public static Extensions ext { get; } = new();

    const int FailuresOnly = 1 << (int)EngineLogType.Error | 1 << (int)EngineLogType.Assert | 1 << (int)EngineLogType.Exception;

    static BuildPlatform? _buildPlatform;
    static bool? _isDebugBuild;
    static bool _enableEditorAsyncLoadingDelaySimulation;

    public static (int, int) editorAsyncLoadingDelaySimulationFrameRange = (30, 60);
    public static (float, float) editorAsyncLoadingDelaySimulationTimeRange = (0.5f, 1);

    public static BuildPlatform buildPlatform => _buildPlatform ?? ResolveBuildPlatform();

    public static BuildPlatformGroup buildPlatformGroup => buildPlatform switch
    {
        BuildPlatform.StandaloneOSX or BuildPlatform.StandaloneWindows64 or BuildPlatform.StandaloneLinux64 => BuildPlatformGroup.Standalone,
        BuildPlatform.iOS => BuildPlatformGroup.iOS,
        BuildPlatform.Android => BuildPlatformGroup.Android,
        BuildPlatform.WebGL => BuildPlatformGroup.WebGL,
        _ => BuildPlatformGroup.Unknown,
    };

    public static RuntimePlatform platform => Application.platform;
    public static bool isEditor => Application.isEditor;
    public static bool isPlaying => Application.isPlaying;

    public static bool isDebugBuild
    {
        get => _isDebugBuild ??= Application.isDebugBuild;
        set => _isDebugBuild = value;
    }

    /// <summary>Only an editor can switch it on.</summary>
    public static bool enableEditorAsyncLoadingDelaySimulation
    {
        get => _enableEditorAsyncLoadingDelaySimulation;
        set => _enableEditorAsyncLoadingDelaySimulation = value && isEditor;
    }

    // Null while the module is not loaded.
    public static Assembly? Assembly_Host_firstpass => UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.Assembly_Host_firstpass);
    public static Assembly? Assembly_Host => UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.Assembly_Host);
    public static Assembly? Assembly_Host_Editor_firstpass => UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.Assembly_Host_Editor_firstpass);
    public static Assembly? Assembly_Host_Editor => UtilsExtensions.GetAssembly(UtilsExtensions.AssemblyID.Assembly_Host_Editor);

    static BuildPlatform ResolveBuildPlatform()
    {
        // Who hears of an unknown platform may ask again.
        _buildPlatform = BuildPlatform.NoTarget;
        BuildPlatform found = platform switch
        {
            RuntimePlatform.OSXPlayer => BuildPlatform.StandaloneOSX,
            RuntimePlatform.WindowsPlayer => BuildPlatform.StandaloneWindows64,
            RuntimePlatform.IPhonePlayer => BuildPlatform.iOS,
            RuntimePlatform.Android => BuildPlatform.Android,
            RuntimePlatform.LinuxPlayer => BuildPlatform.StandaloneLinux64,
            RuntimePlatform.WebGLPlayer => BuildPlatform.WebGL,
            _ => BuildPlatform.NoTarget,
        };
        using var scope = new ULogFile.EnableStackTraceScope(FailuresOnly);
        UDebug.Ensure(found != BuildPlatform.NoTarget, memberName: nameof(buildPlatform));
        _buildPlatform = found;
        return found;
    }

    /// <summary>The phases of a frame that actions can be registered for.</summary>
    public enum UpdateType { Pre = 0, Fixed = 1, ManualFixed = 2, Normal = 3, Default = 3, Late = 4, _Count = 5 }

    // Filled by the layer above, which runs the registered actions in the order of their ids.
    static readonly Func<Action, int, bool>?[] _RegisterGlobalUpdate = new Func<Action, int, bool>?[(int)UpdateType._Count];
    static readonly Func<Action, int, bool>?[] _UnregisterGlobalUpdate = new Func<Action, int, bool>?[(int)UpdateType._Count];

    public static bool RegisterGlobalPreUpdate(Action func, int orderId) => Register(UpdateType.Pre, func, orderId);
    public static bool UnregisterGlobalPreUpdate(Action func, int orderId) => Unregister(UpdateType.Pre, func, orderId);
    public static bool RegisterGlobalFixedUpdate(Action func, int orderId) => Register(UpdateType.Fixed, func, orderId);
    public static bool UnregisterGlobalFixedUpdate(Action func, int orderId) => Unregister(UpdateType.Fixed, func, orderId);
    public static bool RegisterGlobalManualFixedUpdate(Action func, int orderId) => Register(UpdateType.ManualFixed, func, orderId);
    public static bool UnregisterGlobalManualFixedUpdate(Action func, int orderId) => Unregister(UpdateType.ManualFixed, func, orderId);
    public static bool RegisterGlobalUpdate(Action func, int orderId) => Register(UpdateType.Normal, func, orderId);
    public static bool UnregisterGlobalUpdate(Action func, int orderId) => Unregister(UpdateType.Normal, func, orderId);
    public static bool RegisterGlobalLateUpdate(Action func, int orderId) => Register(UpdateType.Late, func, orderId);
    public static bool UnregisterGlobalLateUpdate(Action func, int orderId) => Unregister(UpdateType.Late, func, orderId);

    public static bool SetGlobalPreUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.Pre, pair);
    public static bool SetGlobalFixedUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.Fixed, pair);
    public static bool SetGlobalManualFixedUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.ManualFixed, pair);
    public static bool SetGlobalUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.Normal, pair);
    public static bool SetGlobalLateUpdateRegister(Func<Action, int, bool>?[]? pair) => _SetGlobalUpdateRegister(UpdateType.Late, pair);

    static bool Register(UpdateType type, Action func, int orderId) => _RegisterGlobalUpdate[(int)type]?.Invoke(func, orderId) ?? false;
    static bool Unregister(UpdateType type, Action func, int orderId) => _UnregisterGlobalUpdate[(int)type]?.Invoke(func, orderId) ?? false;

    /// <summary>Takes a pair of functions, one to register and one to take back. Half a pair empties the phase.</summary>
    static bool _SetGlobalUpdateRegister(UpdateType type, Func<Action, int, bool>?[]? pair)
    {
        int slot = (int)type;
        bool hadAny = _RegisterGlobalUpdate[slot] != null || _UnregisterGlobalUpdate[slot] != null;
        if (pair is [{ } register, { } unregister, ..])
        {
            if (_RegisterGlobalUpdate[slot] == register && _UnregisterGlobalUpdate[slot] == unregister) return true;
            (_RegisterGlobalUpdate[slot], _UnregisterGlobalUpdate[slot]) = (register, unregister);
            ULogFile.Shared.instance.Log("Enable Global{0}UpdateRegister.", type);
            return true;
        }
        (_RegisterGlobalUpdate[slot], _UnregisterGlobalUpdate[slot]) = (null, null);
        if (hadAny || pair is [_, _, ..] && (pair[0] ?? pair[1]) != null) ULogFile.Shared.instance.Log("Disable Global{0}UpdateRegister.", type);
        return false;
    }

    /// <summary>Calls something that reports its failures to the engine's console only.</summary>
    /// <param name="logType">A kind of failure makes errors on the console count; with any other only an exception does.</param>
    /// <param name="logTypeMask">The kinds of messages to copy into the log file: 1 &lt;&lt; kind for each.</param>
    /// <returns>Whether it went well.</returns>
    public static bool CheckEngineAPICall(Action? action, EngineLogType logType, int logTypeMask) =>
        action == null || CheckEngineAPIRCall(() => { action(); return true; }, logType, logTypeMask).ok;

    /// <inheritdoc cref="CheckEngineAPICall"/>
    public static (bool ok, T? result) CheckEngineAPIRCall<T>(Func<T>? function, EngineLogType logType, int logTypeMask)
    {
        if (function == null) return (true, default);
        bool failed = false;
        T? result = default;
        Application.LogCallback listener = (condition, stackTrace, type) =>
        {
            failed |= IsEngineToFileLogType(logType) && IsEngineToFileLogType(type);
            // The log file shows its entries on the console: they would come back for ever.
            if (!LogToFileDisabled && (logTypeMask >> (int)type & 1) != 0) ULogFile.Shared.instance.Log("{0}\n{1}", condition, stackTrace);
        };
        LogCallback += listener;
        try
        {
            result = function();
        }
        catch (Exception e)
        {
            failed = true;
            if ((logTypeMask >> (int)logType & 1) != 0) ULogFile.Shared.instance.LogException(e);
        }
        finally
        {
            LogCallback -= listener;
        }
        return (!failed, result);
    }

    /// <summary>An unknown name counts as the highest layer.</summary>
    public static int GetLayerMask(params string[] layers)
    {
        int mask = 0;
        foreach (string layer in layers) mask |= 1 << (LayerMask.NameToLayer(layer) & 31);
        return mask;
    }

    public static void SetLayer(Transform trans, int layer, bool recursively)
    {
        if (recursively) SetLayerRecursively(trans, layer);
        else trans.gameObject.layer = layer;
    }

    public static void SetLayerRecursively(Transform trans, int layer) => SetLayerRecursively(trans, layer, 0);

    /// <summary>Objects on a layer of the mask keep it; those below them are still set.</summary>
    public static void SetLayerRecursively(Transform trans, int layer, int ignoreLayerMask)
    {
        if ((ignoreLayerMask & 1 << trans.gameObject.layer) == 0) trans.gameObject.layer = layer;
        for (int i = 0; i < trans.childCount; i++) SetLayerRecursively(trans.GetChild(i), layer, ignoreLayerMask);
    }

    public static void SetRenderOrder(Transform trans, int orderId, bool recursive)
    {
        if (trans.TryGetComponent(out Renderer? renderer)) renderer.sortingOrder = orderId;
        for (int i = 0; recursive && i < trans.childCount; i++) SetRenderOrder(trans.GetChild(i), orderId, true);
    }
}
