using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.Modules.PatchSystem;

public partial class PatchSystem
{
    /// <summary>
    /// The loading screen, and what only the game knows. Any of it may be missing. The texts are Chinese; the screen translates them. What the
    /// flag beside a text means, is the screen's own business.
    /// </summary>
    public sealed class UIApi
    {
        internal const float LastWordsSec = 4;

        public Action<string, bool>? SetText, SetRawText;
        public Func<string, bool, string?>? AppendRawText;
        /// <summary>Gets the versions of the application and of the data.</summary>
        public Action<string, int>? SetVersion;
        public Action? Reset, Open;
        public Func<bool>? IsOpened;
        /// <summary>From 0 to 1.</summary>
        public Action<float>? SetProgress;
        public Func<float>? GetProgressValue;
        /// <summary>Gets the path of each file that was moved to its place.</summary>
        public Action<string>? NotifyPatchFileDownloaded;
        /// <summary>Count, size and name of what is being unpacked.</summary>
        public Func<(int count, long size, string? text)>? GetFilesInfo;
        /// <summary>Whether the installed package has the bundle, by name and digest.</summary>
        public Func<string, string, bool>? IsBuiltinAssetBundle;
        /// <summary>
        /// Unpacks the package, whose path comes first, into a folder. It runs on a worker thread, and asks the last argument whether the disk has
        /// room for so many files and bytes.
        /// </summary>
        public Action<string, string, UIApi, Func<int, long, bool>>? Android_UnpackFromAPK;

        internal void Show(string text) => SetText?.Invoke(text, true);
        /// <summary>Tells the player how much room the update needs, and leaves time to read it.</summary>
        internal IEnumerable<float> TellDiskIsFull(long needed)
        {
            string size = StringUtils.FormatMemorySize(needed);
            ULogFile.Shared.instance.GLogWarning(GroupName, "The disk is full: the update needs {0}.", size);
            SetText?.Invoke("存储空间不足，以当前版本继续。更新需要：", false);
            AppendRawText?.Invoke(size, true);
            yield return LastWordsSec;
        }

        internal void ClearText() => SetText?.Invoke("", false);
    }
}
