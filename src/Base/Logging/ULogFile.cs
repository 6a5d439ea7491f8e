using System.Runtime.CompilerServices;

namespace Morvek.Base;

/// <summary>The one shared log file writer of the process, and what shapes the text of its entries.</summary>
public static partial class ULogFile
{
    public const bool UseThread = true;

    public static class Shared
    {
        public static readonly LogFile instance = Create();

        public static bool valid => true;

        static LogFile Create()
        {
            var log = new LogFile();
            if (UDebug.enabled) UDebug.Announce(log);
            return log;
        }
    }

    public static LogFile sharedInstance => Shared.instance;
    public static bool useThread => UseThread;
    public static bool valid => true;

    /// <summary>Sets what every entry ends with: a ready text, else the facts; with neither there is no sign.</summary>
    public static void SetSign(string? formatedSign, LogFile.LogSign? sign)
    {
        LogFile._logSignFormated = formatedSign;
        LogFile._logSign = sign == null ? null : new StrongBox<LogFile.LogSign>(sign.Value);
    }

    /// <summary>Sets the labels in front of the fields of a title.</summary>
    public static void SetTitleFieldNames(string? version, string? owner, string? desc)
    {
        LogFile.TitleFieldNames.version = version;
        LogFile.TitleFieldNames.owner = owner;
        LogFile.TitleFieldNames.desc = desc;
    }

    /// <summary>Titles cost nothing while the console log is off, unless they are marked vital.</summary>
    public static LogTitleScope Title(
        string? type, ColorIndex color = ColorIndex.Default, string? owner = null, string? desc = null,
        string? version = null, string? userdata = null, bool vital = false) =>
        vital || UDebug.enabled ? new LogTitleScope(type, color, owner, desc, version, userdata) : default;

    public static LogTitleScope Title(ColorIndex color) => UDebug.enabled ? new LogTitleScope(color) : default;
}
