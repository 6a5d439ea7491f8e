using System;
using Morvek.Base;

/// <summary>Sends the logs of this device to the log server.</summary>
public class LogReportHelperAPI
{
    public static Action? API_UploadLogFiles;

    static LogReportHelperAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(LogReportHelperAPI), "LogReportHelper", AssemblyID.Assembly_Host);

    public static void UploadLogFiles() => API_UploadLogFiles?.Invoke();
}
