using System;
using System.Globalization;

namespace Morvek.Base;

partial class LogFile
{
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
