using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;

partial class LogReportHelper
{
    /// <summary>Queues the log files of the last runs. A file is queued again only after it has changed.</summary>
    public static class LogFileCollector
    {
        public const float KLongTouchTime = 5;
        public const int KMaxLog = 5;
        /// <summary>Key of the stored time at which logs were last queued. Older files are left out.</summary>
        public const string lastUploadTime = "LASTUPLOADTIME";
        /// <summary>Key of the stored names of logs that were queued then, but have not arrived yet: they are queued again, whatever their age.</summary>
        const string NotArrived = "LOGSNOTARRIVED";
        const float StillWithin = 64;
        const int LeastFrames = 5;

        /// <summary>State of each file when it was last queued, by path.</summary>
        static readonly Dictionary<string, long> s_uploadFileRecords = [];
        static float s_lastTouchDownTime;
        static int s_lastTouchDownFrame;
        static Vector2 s_lastMousePos;
        static bool s_isLongTouch;

        /// <summary>The folders of the runs, newest first. Those of a time when the clock was ahead come last, or they would be the newest for years.</summary>
        public static string[] GetLogDirectories() =>
            Directory.Exists(ProjectPath.LOG_ROOT)
                ? [.. new DirectoryInfo(ProjectPath.LOG_ROOT).GetDirectories()
                    .OrderBy(static run => run.CreationTimeUtc > DateTime.UtcNow).ThenByDescending(static run => run.CreationTimeUtc).Select(static run => run.FullName)]
                : [];

        /// <param name="forceUpload">Also files that are older than the last time.</param>
        public static bool PushLogs(out int count, bool forceUpload)
        {
            count = 0;
            try
            {
                string last = LocalPrefs.GetString(lastUploadTime, "0");
                // A time that is still to come was stored while the clock was ahead.
                if (!long.TryParse(last, CultureInfo.InvariantCulture, out long newest) || newest > DateTime.UtcNow.ToFileTimeUtc()) newest = 0;
                string[] missing = LocalPrefs.GetString(NotArrived).Split('\n');
                UDebug.Print("PushLogs: {0}", GetDeviceId());
                foreach (string folder in GetLogDirectories().Take(KMaxLog))
                {
                    foreach (FileInfo file in new DirectoryInfo(folder).GetFiles())
                    {
                        if (!file.Name.EndsWith("LogCreateInfo.txt", StringComparison.Ordinal) && TryPush(file, forceUpload ? 0 : newest, missing)) count++;
                    }
                }
                UDebug.Print("PushLogs done. count = {0}", count);
                if (count == 0) return false;
                NoteQueued();
                LocalPrefs.SetString(lastUploadTime, DateTime.UtcNow.ToFileTimeUtc().ToString(CultureInfo.InvariantCulture));
                return true;
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
                return false;
            }
        }

        /// <summary>Queues logs when a finger or the pointer has been held still for long enough.</summary>
        public static bool TickLogUploadingTrigger(out int count)
        {
            count = 0;
            if (!Input.anyKey && Input.touchCount != 1) s_isLongTouch = false;
            else if (Input.GetPointerDown())
                (s_isLongTouch, s_lastMousePos, s_lastTouchDownTime, s_lastTouchDownFrame) =
                    (true, Input.pointerPosition, Time.realtimeSinceStartup, Time.frameCount);
            else if (s_isLongTouch && Input.GetPointer())
            {
                s_isLongTouch = (Input.pointerPosition - s_lastMousePos).magnitude < StillWithin;
                if (!s_isLongTouch || Time.realtimeSinceStartup - s_lastTouchDownTime < KLongTouchTime || Time.frameCount - s_lastTouchDownFrame <= LeastFrames)
                    return false;
                s_isLongTouch = false;
                return PushLogs(out count, true);
            }
            return false;
        }

        /// <summary>For the next run, in case that this one ends before they have arrived.</summary>
        internal static void NoteQueued() =>
            LocalPrefs.SetString(NotArrived, string.Join('\n', s_reports.Select(static report => report.path).Where(static path => path.Length > 0)));

        static bool TryPush(FileInfo file, long newest, string[] missing)
        {
            string path = file.FullName.Replace('\\', '/');
            long written = file.LastWriteTimeUtc.ToFileTimeUtc();
            if (s_uploadFileRecords.TryGetValue(path, out long known) && known >= written)
            {
                UDebug.Print("PushLogs skip '{0}'", path);
                return false;
            }
            s_uploadFileRecords[path] = written;
            string name = $"{file.Directory!.Name}/{file.Name}";
            if (written < newest && !missing.Contains(name)) return false;
            try
            {
                // The log of this run is still being written.
                using var reader = new StreamReader(
                    new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete), Encoding.UTF8);
                string content = reader.ReadToEnd();
                if (content.Length == 0) return false;
                UDebug.Print("PushCustomReport: {0}, size = {1}", name, StringUtils.FormatMemorySize(file.Length));
                // Not every file system keeps the time at which a file was made, and the last change would give a log a new name each time.
                DateTime made = LogFolders.TryGetStart(file.DirectoryName!, out DateTime start) ? start : file.CreationTime;
                PushCustomReport(made.ToFileTime(), LogType.Log, name, content, made, null, null);
                return true;
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                ULogFile.Shared.instance.LogException(failure);
                return false;
            }
        }
    }
}
