namespace Morvek.Base;

/// <summary>The one shared log file writer of the process, and what shapes the text of its entries.</summary>
public static class ULogFile
{
    public const bool UseThread = true;

    public static class Shared
    {
        public static readonly LogFile instance = new();

        public static bool valid => true;
    }

    public static LogFile sharedInstance => Shared.instance;
    public static bool useThread => UseThread;
    public static bool valid => true;

    /// <summary>Sets what every entry ends with; a ready text goes before the single facts, neither switches it off.</summary>
    public static void SetSign(string? formatedSign, LogSign? sign)
    {
        LogFile._logSignFormated = formatedSign;
        lock (LogFile._logSignSync) LogFile._logSign = sign;
    }

    public static void SetTitleFieldNames(string? version, string? owner, string? desc)
    {
        LogFile.TitleFieldNames.version = version;
        LogFile.TitleFieldNames.owner = owner;
        LogFile.TitleFieldNames.desc = desc;
    }

    /// <summary>Titles cost nothing while console logging is off, unless they are marked vital.</summary>
    public static LogTitleScope Title(
        string? type, ColorIndex color = ColorIndex.Default, string? owner = null, string? desc = null,
        string? version = null, string? userdata = null, bool vital = false) =>
        vital || UDebug.enabled ? new LogTitleScope(type, color, owner, desc, version, userdata) : default;

    public static LogTitleScope Title(ColorIndex color) => UDebug.enabled ? new LogTitleScope(color) : default;
}
