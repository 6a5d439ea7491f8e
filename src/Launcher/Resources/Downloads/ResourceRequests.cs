using System;
using Engine;
using GOActions;
using Morvek.Base;

namespace Launcher;

/// <summary>How long downloads of the launcher may take, and how they are sent.</summary>
static class ResourceRequests
{
    public const int WebRequest_TimeoutScale = 2, WebRequest_DefaultTimeout = 60;

    const int TimeoutStep = 30, SlowestKilobytesPerSecond = 256;

    /// <summary>The seconds that a slow connection needs, in steps of 30, and never less than 60.</summary>
    internal static int SuggestTimeout(long size)
    {
        long seconds = size / 1024 / SlowestKilobytesPerSecond;
        long rounded = (seconds + TimeoutStep - 1) / TimeoutStep * TimeoutStep;
        return (int)Math.Clamp(rounded, WebRequest_DefaultTimeout, int.MaxValue);
    }

    internal static WebRequestOperation Request(WebRequest request, int overridedTimeout, bool ignoreError)
    {
        if (overridedTimeout > 0 && request.timeout == 0) request.timeout = Math.Max(overridedTimeout, WebRequest_DefaultTimeout);
        return GOA_PostWebRequest.SendWebRequest(request, null, UDebug.enabled, false, GOA_PostWebRequest.GetProgressReportIntervalFrame(), ignoreError)!;
    }
}
