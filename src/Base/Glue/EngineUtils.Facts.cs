/*
 * Answers questions about the platform, the kind of build and the loaded modules.
 * ResolveBuildPlatform works out buildPlatform on the first read, after which it is kept, and
 * buildPlatformGroup is derived from it on each read. isDebugBuild is likewise kept after its
 * first read, while platform, isEditor and isPlaying ask the engine each time.
 */
using System.Reflection;
using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    /// <summary>
    /// One bit for each kind of message, at the position given by its enum value.
    /// </summary>
    const int FailuresOnly = 1 << (int)EngineLogType.Error | 1 << (int)EngineLogType.Assert | 1 << (int)EngineLogType.Exception;

    static BuildPlatform? _buildPlatform;
    /// <summary>
    /// Null until the first read or write; a value set before the first read keeps the engine from
    /// being asked.
    /// </summary>
    static bool? _isDebugBuild;
    static bool _enableEditorAsyncLoadingDelaySimulation;

    public static (int, int) editorAsyncLoadingDelaySimulationFrameRange = (30, 60);
    public static (float, float) editorAsyncLoadingDelaySimulationTimeRange = (0.5f, 1);

    /// <summary>
    /// Only null leads to the search, so a stored NoTarget counts as an answer and is not worked
    /// out again.
    /// </summary>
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
        // Outside the editor a true is stored as false, without any error.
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
        // A platform that is not listed gives NoTarget, which buildPlatformGroup turns into
        // Unknown.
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
        // Stays open until the method returns and so covers the report of the check below.
        using var scope = new ULogFile.EnableStackTraceScope(FailuresOnly);
        UDebug.Ensure(found != BuildPlatform.NoTarget, memberName: nameof(buildPlatform));
        _buildPlatform = found;
        return found;
    }
}
