using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Modules.Downloader;

namespace Morvek.Modules.PatchSystem;

/// <summary>
/// What is left to do when all files of an update are there: to move them to their places, in this order, and to delete others. The list is
/// written before the first step, and each step may be done twice; so whatever ends the program, the next start can finish it.
/// </summary>
public sealed class PendingMoves
{
    /// <summary>Without a source the file at the target is deleted.</summary>
    struct Step
    {
        [Stored] internal string source, target;
    }

    static readonly string s_file = $"{ProjectPath.persistentDataPath}/PendingMoves.json";

    /// <summary>The build that has written the list. Another build has other data, and ignores it.</summary>
    [Stored] string build = Application.buildGUID;
    [Stored] List<Step> steps = [];

    internal int Count => steps.Count;

    /// <summary>To be called before anything reads the copy of the data.</summary>
    public static void FinishLast()
    {
        if (!File.Exists(s_file)) return;
        PendingMoves? moves = Utility.LoadFromJson<PendingMoves>(File.ReadAllText(s_file));
        bool isDone = true;
        if (moves?.build == Application.buildGUID)
        {
            ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "The last update was broken off; {0} steps are done now.", moves.Count);
            for (int i = 0; i < moves.Count; i++) isDone &= moves.Run(i, out _);
            ProjectPath.ResetAssetsTransferredVersion();
        }
        if (isDone) Forget();
    }

    public static void Forget() => File.Delete(s_file);

    /// <param name="source">In the download folder.</param>
    /// <param name="target">In the copy of the data.</param>
    internal void Add(string source, string target) => steps.Add(new Step { source = source, target = target });

    internal void AddDeletion(string target) => steps.Add(new Step { source = "", target = target });

    internal void Save() => FileUtils.MakeFile(s_file, overwrite: true, unfinished => File.WriteAllText(unfinished, RecordJson.Write(this)));

    /// <summary>False when the file cannot be moved or deleted; the log says why.</summary>
    internal bool Run(int index, out string path)
    {
        Step step = steps[index];
        string source = StringUtils.CombinePath(Assets.DownloadDataPath, step.source);
        path = StringUtils.CombinePath(ProjectPath.persistentDataPath_StreamingAssets, step.target);
        try
        {
            if (!FileUtils.StaysBelow(step.source) || !FileUtils.StaysBelow(step.target))
                throw new IOException($"'{step.target}' does not lie in the data folder");
            if (step.source.Length == 0)
            {
                ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "Delete file: '{0}'", path);
                if (File.Exists(path)) File.Delete(path);
            }
            else if (File.Exists(source))
            {
                ClearWay(path);
                Utility.CreateDirectoryIfNecessary(path);
                File.Move(source, path, overwrite: true);
            }
            return true;
        }
        catch (Exception e) when (e is FileNotFoundException or DirectoryNotFoundException && !File.Exists(source))
        {
            // Another game that starts in the same folder has just moved it.
            return true;
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            ULogFile.Shared.instance.GLogException(PatchSystem.GroupName, e);
            return false;
        }
    }

    /// <summary>The version before can have had a folder where there is a file now, or a file where there is a folder.</summary>
    static void ClearWay(string path)
    {
        if (Directory.Exists(path)) Directory.Delete(path, recursive: true);
        for (string folder = Path.GetDirectoryName(path)!; !Directory.Exists(folder); folder = Path.GetDirectoryName(folder)!)
        {
            if (File.Exists(folder)) File.Delete(folder);
        }
    }
}
