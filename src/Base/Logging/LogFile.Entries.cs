using System;
using System.Diagnostics;
using System.Globalization;
using System.Runtime.CompilerServices;
using System.Threading;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

// Names without a G write to the default file, names with a G to the file of a group. "@" in front of a group's name only tags
// the entry and leaves it in the default file.
partial class LogFile
{
    public void Log(string? o) => WriteText(EngineLogType.Log, null, o);
    public void Log<T>(T o) => WriteValue(EngineLogType.Log, null, o);
    public void Log(string? format, params object?[]? args) => WriteList(EngineLogType.Log, null, format, args);
    [Overloads(16)]
    public void Log<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Log, null, format, arg1);

    public void GLog(string? groupName, string? o) => WriteText(EngineLogType.Log, groupName, o);
    public void GLog<T>(string? groupName, T o) => WriteValue(EngineLogType.Log, groupName, o);
    public void GLog(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Log, groupName, format, args);
    [Overloads(16)]
    public void GLog<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Log, groupName, format, arg1);

    public void LogWarning(string? o) => WriteText(EngineLogType.Warning, null, o);
    public void LogWarning<T>(T o) => WriteValue(EngineLogType.Warning, null, o);
    public void LogWarning(string? format, params object?[]? args) => WriteList(EngineLogType.Warning, null, format, args);
    [Overloads(16)]
    public void LogWarning<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Warning, null, format, arg1);

    public void GLogWarning(string? groupName, string? o) => WriteText(EngineLogType.Warning, groupName, o);
    public void GLogWarning<T>(string? groupName, T o) => WriteValue(EngineLogType.Warning, groupName, o);
    public void GLogWarning(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Warning, groupName, format, args);
    [Overloads(16)]
    public void GLogWarning<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Warning, groupName, format, arg1);

    public void LogError(string? o) => WriteText(EngineLogType.Error, null, o);
    public void LogError<T>(T o) => WriteValue(EngineLogType.Error, null, o);
    public void LogError(string? format, params object?[]? args) => WriteList(EngineLogType.Error, null, format, args);
    [Overloads(16)]
    public void LogError<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Error, null, format, arg1);

    public void GLogError(string? groupName, string? o) => WriteText(EngineLogType.Error, groupName, o);
    public void GLogError<T>(string? groupName, T o) => WriteValue(EngineLogType.Error, groupName, o);
    public void GLogError(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Error, groupName, format, args);
    [Overloads(16)]
    public void GLogError<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Error, groupName, format, arg1);

    public void LogException(Exception e) => WriteException(null, e);
    public void GLogException(string? groupName, Exception e) => WriteException(groupName, e);

    /// <summary>
    /// The entries that one thread made and the writer has not collected. Each thread has its own, so that none waits for another
    /// to log.
    /// </summary>
    sealed class ThreadEntries
    {
        const int MaxBytes = 2 << 20;

        readonly Thread m_thread = Thread.CurrentThread;
        readonly Lock m_lock = new();
        readonly LogChunks m_added = new();
        /// <summary>Belongs to whoever holds the lock of the writer.</summary>
        LogChunk? m_collected;

        /// <summary>Whether the thread has ended and left nothing.</summary>
        public bool IsOver => !m_thread.IsAlive && NextTime == long.MaxValue;

        /// <summary>Adds an entry of the calling thread. False when so much waits that the thread should help to write.</summary>
        /// <param name="entry">The bytes that the file gets.</param>
        /// <param name="group">Whose file that is.</param>
        /// <param name="isFirst">The writer does not know yet that something waits.</param>
        public bool Add(ReadOnlySpan<byte> entry, Group group, out bool isFirst)
        {
            lock (m_lock)
            {
                isFirst = m_added.IsEmpty;
                // Taken inside the lock: who reads the clock and then asks for older entries gets all of them.
                m_added.Add(entry, group, Stopwatch.GetTimestamp());
                return m_added.Bytes < MaxBytes;
            }
        }

        /// <summary>When the next entry to collect was made; the largest number when there is none.</summary>
        public long NextTime
        {
            get
            {
                if (m_collected == null)
                {
                    lock (m_lock) m_collected = m_added.Take();
                }
                return m_collected?.NextTime ?? long.MaxValue;
            }
        }

        public void MoveNextToGroup()
        {
            ReadOnlySpan<byte> entry = m_collected!.NextEntry;
            m_collected.NextGroup.Add(entry);
            m_collected.Skip(entry.Length);
            if (!m_collected.IsRead) return;
            m_collected.Return();
            m_collected = null;
        }
    }

    internal static volatile string? _logSignFormated;
    internal static volatile StrongBox<LogSign>? _logSign;
    [ThreadStatic] internal static LogTitle? _curLogTitle;

    /// <summary>Labels in front of the fields of a title; a field without a label stands in brackets of its own.</summary>
    internal static class TitleFieldNames
    {
        public static volatile string? version, owner, desc;
    }

    /// <summary>Writes what stands before the message. A name with "@" becomes a tag, and the entry goes to the default file.</summary>
    static LogEntry BeginEntry(ref string? groupName)
    {
        var entry = new LogEntry();
        ref readonly LogTitle title = ref Nullable.GetValueRefOrDefaultRef(ref _curLogTitle);
        if (!string.IsNullOrEmpty(title.type)) AppendTitle(ref entry.Text, title);
        if (groupName is ['@', _, ..])
        {
            if (title.type != groupName)
            {
                entry.Text.Append("["u8);
                entry.Text.Append(groupName.AsSpan(1));
                entry.Text.Append("] "u8);
            }
            groupName = null;
        }
        if (title.color != ColorIndex.Default) entry.Text.Append(ColorHelper.GetColorHTML(title.color));
        return entry;
    }

    static void AppendTitle(ref Utf8TextBuilder text, in LogTitle title)
    {
        string label = title.type![0] == '@' ? title.type[1..] : title.type;
        bool isLink = !string.IsNullOrEmpty(title.userdata);
        if (isLink) text.AppendFormat("<a type=\"{0}\" userdata=\"{1}\">", label == "" ? "@" : label, title.userdata);
        else if (label != "") text.AppendFormat("[{0}]", label);
        bool hasFields = !string.IsNullOrEmpty(title.owner) || !string.IsNullOrEmpty(title.version) || !string.IsNullOrEmpty(title.desc);
        if (hasFields) AppendFields(ref text, title);
        if (isLink) text.Append("</a>");
        text.Append(hasFields ? Environment.NewLine : " ");
    }

    static void AppendFields(ref Utf8TextBuilder text, in LogTitle title)
    {
        string? owner = title.owner;
        if (owner == "&" && CurrentSign is { location.Length: > 0 } sign) owner = sign.location;
        bool isLabelled = false;
        text.Append("{"u8);
        AppendField(ref text, owner, TitleFieldNames.owner, "<{1}>", "{0}{1}", ref isLabelled);
        AppendField(ref text, title.version, TitleFieldNames.version, "({1})", "{0}{1}", ref isLabelled);
        AppendField(ref text, title.desc, TitleFieldNames.desc, "\"{1}\"", "{0}[ {1} ]", ref isLabelled);
        text.Append("}"u8);
    }

    static void AppendField(ref Utf8TextBuilder text, string? value, string? label, string bare, string labelled, ref bool follows)
    {
        if (string.IsNullOrEmpty(value)) return;
        bool hasLabel = !string.IsNullOrEmpty(label);
        if (hasLabel && follows) text.Append(" | ");
        text.AppendFormat(hasLabel ? labelled : bare, label, value);
        follows |= hasLabel;
    }

    /// <summary>The facts of the sign, unless a ready text takes their place.</summary>
    static LogSign? CurrentSign =>
        string.IsNullOrEmpty(_logSignFormated) && _logSign is { Value.platform.Length: > 0 } sign ? sign.Value : null;

    /// <summary>Writes what stands after the message.</summary>
    static void AppendSign(ref Utf8TextBuilder text)
    {
        if (_curLogTitle is { color: not ColorIndex.Default }) text.Append(ColorHelper.ClosingTag);
        if (_logSignFormated is { Length: > 0 } ready) text.AppendFormat("{0}{0}{1}{0}", Environment.NewLine, ready);
        else if (CurrentSign is { } sign)
        {
            text.AppendFormat("{0}{0}sign = {{\n", Environment.NewLine);
            AppendFact(ref text, "platform", sign.platform);
            AppendFact(ref text, "version", sign.version);
            AppendFact(ref text, "location", sign.location);
            AppendFact(ref text, "uuid", sign.uuid);
            text.AppendFormat("}}{0}", Environment.NewLine);
        }
    }

    static void AppendFact(ref Utf8TextBuilder text, string name, string? value)
    {
        if (!string.IsNullOrEmpty(value)) text.AppendFormat("    {0} = \"{1}\"\n", name, value);
    }

    /// <summary>Time and frame in front of a text. The text of the time is made anew every 10 ms at most.</summary>
    public struct Timestamp
    {
        const long KeptFor = 10 * TimeSpan.TicksPerMillisecond;

        public long lastDateTimeUtcTicks;
        /// <summary>Negative for none.</summary>
        public int frameCount;
        public string? formatedDateTime;

        public static Timestamp Now()
        {
            Timestamp now = default;
            now.Refresh();
            return now;
        }

        internal void Refresh()
        {
            DateTime now = DateTime.UtcNow;
            if (now.Ticks - lastDateTimeUtcTicks < KeptFor && lastDateTimeUtcTicks <= now.Ticks) return;
            lastDateTimeUtcTicks = now.Ticks;
            formatedDateTime = now.ToLocalTime().ToString("yyyy-MM-dd HH:mm:ss.ff", CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Heads a text with the time, and with the frame unless that is negative.</summary>
    public static string ToQualifiedLogText(string? text, ref Timestamp timestamp, string? tag)
    {
        if (timestamp.frameCount < 1 && LogTime.Frame is >= 0 and int current) timestamp.frameCount = current;
        timestamp.Refresh();
        string frame = timestamp.frameCount < 0 ? "" : $"(frame:{timestamp.frameCount})";
        return $"<{timestamp.formatedDateTime}>{tag} {frame}{Environment.NewLine}{text}{Environment.NewLine}";
    }

    public static string ToQualifiedLogText(string? text)
    {
        Timestamp timestamp = default;
        return ToQualifiedLogText(text, ref timestamp, "");
    }
}
