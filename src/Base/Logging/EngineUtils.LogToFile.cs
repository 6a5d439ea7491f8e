using System;

namespace Morvek.Base;

public static partial class EngineUtils
{
    /// <summary>Open <see cref="DisableEngineLogToFile"/> scopes of this thread.</summary>
    [ThreadStatic] static int _DisableEngineLogToFile;

    /// <summary>Whether messages that this thread writes to the engine's console stay out of the log file.</summary>
    public static bool LogToFileDisabled => _DisableEngineLogToFile > 0;

    public static DisableEngineLogToFile DisableLogCallbackScope() => new(0);

    /// <summary>Keeps what the calling thread writes to the engine's console out of the log file until the end of a block.</summary>
    public struct DisableEngineLogToFile : IDisposable
    {
        /// <summary>1 while open, -1 once closed, 0 for one that was never opened.</summary>
        int valid;

        public DisableEngineLogToFile(int dummy)
        {
            valid = 1;
            _DisableEngineLogToFile++;
        }

        public void Dispose()
        {
            if (valid > 0) _DisableEngineLogToFile--;
            valid = -1;
        }
    }
}
