using Engine;
using Network;

namespace Morvek.Base;

/// <summary>Errors of a few kinds, each under a title of one form, so that people and the log server can sort them. Any thread.</summary>
public static class StandardLogUtils
{
    /// <summary>Whether the console log is off; then only vital entries are written.</summary>
    public static bool disabled => !UDebug.enabled;

    /// <summary>Other kinds of entries than errors, warnings and notes are refused with a warning.</summary>
    /// <param name="vital">The title is there also while the console log is off.</param>
    public static void PrintBaseStandardLog(
        LogType type, string? desc, string title, string? owner, string? titleDesc, string? version, string? userData, ColorIndex color, bool vital)
    {
        using ULogFile.LogTitleScope scope = ULogFile.Title(title, color, owner, titleDesc, version, userData, vital);
        LogFile log = ULogFile.Shared.instance;
        if (type == LogType.Log) log.Log(desc);
        else if (type == LogType.Warning) log.LogWarning(desc);
        else if (type == LogType.Error) log.LogError(desc);
        else log.LogWarning("标准Log输出类:未支持的log类型");
    }

    public static void PrintConfigLog(string? desc, string? configName, string? errorStack, LogType type) =>
        PrintBaseStandardLog(type, desc, "ConfigError", "", "", "", "", ColorIndex.Default, true);

    public static void PrintNetworkError(string? desc, BaseMessage? baseMessage) =>
        PrintError("NetworkError", "", "", desc, "", baseMessage?.GetType().Name ?? "");

    public static void PrintLuaError(string? titleDesc, string? owner, string? errorStack, string? version, string? userData) =>
        PrintError("LuaError", errorStack, owner, titleDesc, version, userData);

    public static void PrintLuaError(string? titleDesc, string? errorStack, string? relativePath) => PrintError("LuaError", errorStack, "", titleDesc, "", "");

    public static void PrintLuaSystemError(string? desc, string? owner, string? errorStack, string? version, string? userData)
    {
        if (desc != null && errorStack != null) PrintError("LuaError", errorStack, owner, desc, version, userData);
    }

    public static void PrintHostError(string? desc, string? owner, string? errorStack, string? version, string? userData)
    {
        if (!disabled) PrintError("HostError", errorStack, owner, desc, version, userData);
    }

    public static void PrintAssetError(string? desc, string? titleDesc, string? owner, string? assetPath) =>
        PrintBaseStandardLog(LogType.Error, desc, "AssetError", owner, titleDesc, "", "", ColorIndex.Red, false);

    static void PrintError(string title, string? text, string? owner, string? titleDesc, string? version, string? userData) =>
        PrintBaseStandardLog(LogType.Error, text, title, owner, titleDesc, version, userData, ColorIndex.Red, true);
}
