using System;
using System.IO;
using System.Linq;
using System.Text.Json;
using Engine;
using Morvek.Base;

/// <summary>What a developer can read of the running game through its remote console.</summary>
public static class GameObjectRoutes
{
    const string Methods = "GET,HEAD";

    [Route("/object/list.json", Methods)]
    public static void ListGameObjects(RouteContext context)
    {
        context.response.ContentType = "application/json";
        JsonSerializer.Serialize(context.response.OutputStream, EngineObject.FindObjectsOfType<GameObject>().Select(static item => item.name));
    }

    [Route("/console/outlog", Methods, mainThread: false)]
    public static void ViewDefaultLog(RouteContext context) => Send(context, LogFile.GetLogFilePath());

    [Route("/console/outlog=(.+)", Methods, mainThread: false)]
    public static void ViewLog(RouteContext context) => Send(context, LogFile.GetLogFilePath(GetName(context)));

    [Route("/file/data=(.+)", Methods, mainThread: false)]
    public static void GetFile_dataPath(RouteContext context) => GetFile(ProjectPath.dataPath, context);

    /// <summary>On a phone the folder lies in the installed package.</summary>
    [Route("/file/streaming_assets=(.+)", Methods, mainThread: false)]
    public static void GetFile_streamingAssetsPath(RouteContext context)
    {
        string name = GetName(context);
        bool isInstalled = true;
        if (!FileUtils.StaysBelow(name) || StreamingAssetsLoader.LoadBytes(name, ref isInstalled, fileIsMandatory: false) is not { } content) return;
        context.response.ContentType = "text/plain";
        context.response.OutputStream.Write(content);
    }

    [Route("/file/persistent_data=(.+)", Methods, mainThread: false)]
    public static void GetFile_persistentDataPath(RouteContext context) => GetFile(ProjectPath.persistentDataPath, context);

    /// <summary>Sends a file of the folder. A name that leads out of it is refused.</summary>
    static void GetFile(string root, RouteContext context)
    {
        string folder = Path.GetFullPath(root) + Path.DirectorySeparatorChar,
            file = Path.GetFullPath(Path.Combine(folder, GetName(context)));
        if (file.StartsWith(folder, StringComparison.Ordinal)) Send(context, file);
    }

    static string GetName(RouteContext context) => Uri.UnescapeDataString(context.match.Groups[1].Value);

    /// <summary>Sends a file that may still be written to, as the log is.</summary>
    static void Send(RouteContext context, string path)
    {
        try
        {
            using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite);
            context.response.ContentType = "text/plain";
            file.CopyTo(context.response.OutputStream);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            ULogFile.Shared.instance.Log("{0}", failure.Message);
        }
    }
}
