using System;

namespace Morvek.Base;

partial class Utils
{
    [ThreadStatic] static int _DisableReflectionErrorCheck;

    /// <summary>
    /// Around look-ups of members that may be missing: inside one scope a miss is a warning, inside two it is not reported. It
    /// counts for the calling thread.
    /// </summary>
    public struct DisableRflxErrorScope : IDisposable
    {
        int step;

        public DisableRflxErrorScope(bool condition)
        {
            step = condition ? 1 : 0;
            _DisableReflectionErrorCheck += step;
        }

        public void Dispose()
        {
            _DisableReflectionErrorCheck -= step;
            step = 0;
        }
    }

    static void ReportMissing(string error, string? warning = null)
    {
        if (_DisableReflectionErrorCheck > 1) return;
        if (_DisableReflectionErrorCheck == 0 && !UDebug.enabled) ULogFile.Shared.instance.LogError(error);
        else ULogFile.Shared.instance.LogWarning(warning ?? error);
    }
}
