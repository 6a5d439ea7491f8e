using ZUVovadar;

namespace PlumeGame;

/// <summary>A finger that is held still for five seconds sends the logs of this device, and so does a crash of the run before.</summary>
static class LogSending
{
    const int Thanks = 2;

    /// <summary>Once a frame.</summary>
    internal static void Step()
    {
        if (LogReportHelper.TickReportUploadingTrigger() < 1 || GOU_CrashReportUploader.sharedInstance is not { } uploader) return;
        uploader.Upload();
        uploader.progressCallback += static (_, haveArrived) =>
        {
            if (haveArrived) CommonUtilsAPI.ShowTips(CommonUtilsAPI.GetLocalizedText(Thanks));
        };
    }
}
