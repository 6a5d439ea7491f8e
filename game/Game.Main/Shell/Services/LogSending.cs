using ZUVovadar;

namespace PlumeGame;

/// <summary>A finger that is held still for five seconds sends the logs of this device, and so does a crash of the run before.</summary>
static class LogSending
{
    const int Thanks = 2;

    /// <summary>Once a frame.</summary>
    internal static void Step()
    {
        if (LogReportHelper.TickReportUploadingTrigger() < 1) return;
        GOU_CrashReportUploader.sharedInstance?.Upload();
        CommonUtilsAPI.ShowTips(CommonUtilsAPI.GetLocalizedText(Thanks));
    }
}
