using System;

namespace Morvek.Base;

partial class ULogFile
{
    /// <summary>Changes which of the calling thread's entries carry a call stack until the end of a block.</summary>
    public struct EnableStackTraceScope : IDisposable
    {
        public const int DefaultStackTraceMask = LogFile.DefaultStackTraceMask;

        readonly int mask;
        bool valid;

        public EnableStackTraceScope(EngineLogType type, bool enable)
        {
            mask = ULogFile.sharedInstance.EnableStackTrace(type, enable);
            valid = true;
        }

        public EnableStackTraceScope(int mask)
        {
            this.mask = ULogFile.sharedInstance.SetStackTraceEnableMask(mask);
            valid = true;
        }

        public void Dispose()
        {
            if (!valid) return;
            valid = false;
            ULogFile.sharedInstance.SetStackTraceEnableMask(mask);
        }
    }
}
