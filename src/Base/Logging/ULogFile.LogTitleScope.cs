using System;

namespace Morvek.Base;

partial class ULogFile
{
    /// <summary>Gives the calling thread's entries a title until the end of a block.</summary>
    public readonly struct LogTitleScope : IDisposable
    {
        readonly bool valid;
        readonly LogFile.LogTitle? oldValue;

        public LogTitleScope(string? type, ColorIndex color, string? owner, string? desc, string? version, string? userdata)
        {
            if (string.IsNullOrEmpty(type)) return;
            valid = true;
            oldValue = LogFile._curLogTitle;
            LogFile._curLogTitle = new LogFile.LogTitle
            {
                type = type, color = color, owner = owner, desc = desc, version = version, userdata = userdata,
            };
        }

        /// <summary>Colours the thread's entries without giving them a label.</summary>
        public LogTitleScope(ColorIndex color) : this("@", color, null, null, null, null) { }

        public void Dispose()
        {
            if (valid) LogFile._curLogTitle = oldValue;
        }
    }
}
