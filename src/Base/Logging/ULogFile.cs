using System;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

/// <summary>The one shared log file writer of the process, and what shapes the text of its entries.</summary>
public static class ULogFile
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
        LogEntry.SignText = formatedSign;
        LogEntry.Sign = sign == null ? null : new StrongBox<LogFile.LogSign>(sign.Value);
    }

    /// <summary>Sets the labels in front of the fields of a title.</summary>
    public static void SetTitleFieldNames(string? version, string? owner, string? desc)
    {
        LogEntry.VersionLabel = version;
        LogEntry.OwnerLabel = owner;
        LogEntry.DescLabel = desc;
    }

    /// <summary>Titles cost nothing while the console log is off, unless they are marked vital.</summary>
    public static LogTitleScope Title(
        string? type, ColorIndex color = ColorIndex.Default, string? owner = null, string? desc = null,
        string? version = null, string? userdata = null, bool vital = false) =>
        vital || UDebug.enabled ? new LogTitleScope(type, color, owner, desc, version, userdata) : default;

    public static LogTitleScope Title(ColorIndex color) => UDebug.enabled ? new LogTitleScope(color) : default;

    /// <summary>Changes which of the calling thread's entries carry a call stack until the end of a block.</summary>
    public struct EnableStackTraceScope : IDisposable
    {
        public const int DefaultStackTraceMask = LogFile.DefaultStackTraceMask;

        readonly int _mask;
        bool _valid;

        public EnableStackTraceScope(EngineLogType type, bool enable)
        {
            _mask = ULogFile.Shared.instance.EnableStackTrace(type, enable);
            _valid = true;
        }

        public EnableStackTraceScope(int mask)
        {
            _mask = ULogFile.Shared.instance.SetStackTraceEnableMask(mask);
            _valid = true;
        }

        public void Dispose()
        {
            if (!_valid) return;
            _valid = false;
            ULogFile.Shared.instance.SetStackTraceEnableMask(_mask);
        }
    }

    /// <summary>Gives the calling thread's entries a title until the end of a block.</summary>
    public readonly struct LogTitleScope : IDisposable
    {
        readonly bool _valid;
        readonly LogFile.LogTitle? _oldValue;

        public LogTitleScope(string? type, ColorIndex color, string? owner, string? desc, string? version, string? userdata)
        {
            if (string.IsNullOrEmpty(type)) return;
            _valid = true;
            _oldValue = LogEntry.Title;
            LogEntry.Title = new LogFile.LogTitle
            {
                type = type, color = color, owner = owner, desc = desc, version = version, userdata = userdata,
            };
        }

        /// <summary>Colours the thread's entries without giving them a label.</summary>
        public LogTitleScope(ColorIndex color) : this("@", color, null, null, null, null) { }

        public void Dispose()
        {
            if (_valid) LogEntry.Title = _oldValue;
        }
    }
}
