using System;
using System.Net;
using Morvek.Base;
using PlumeGame;

namespace Morvek.Core;

/// <summary>Progress beacons for the layers below the launcher.</summary>
public static class WebGameProgressorAPI
{
    public delegate (HttpStatusCode, string) RPostFunc(
        int action, float timeout, string? urlOverwrite, bool record, bool useWebRequest, object? asyncContext,
        Action<object?, (HttpStatusCode, string)>? asyncCallback);

    public static RPostFunc? API_RPost;
    public static Action<int, string?, bool, bool>? API_Post;
    public static Action<string>? API_SetDeviceId;

    static WebGameProgressorAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(WebGameProgressorAPI), "Morvek.Core.WebGameProgressor", AssemblyID.Assembly_Host_firstpass);

    public static (HttpStatusCode, string) RPost(
        int action, float timeout, string? urlOverwrite, bool record, bool useWebRequest, object? asyncContext,
        Action<object?, (HttpStatusCode, string)>? asyncCallback) =>
        API_RPost?.Invoke(action, timeout, urlOverwrite, record, useWebRequest, asyncContext, asyncCallback) ?? (0, "");

    public static void Post(int action, string? urlOverwrite, bool record, bool useWebRequest) => API_Post?.Invoke(action, urlOverwrite, record, useWebRequest);
    public static void Post(GAPoints.Event value) => Post((int)value, null, true, true);
    public static void SetDeviceId(string deviceId) => API_SetDeviceId?.Invoke(deviceId);
}
