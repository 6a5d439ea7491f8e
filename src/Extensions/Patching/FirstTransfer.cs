using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Modules.PatchSystem;

/// <summary>
/// Copies the installed data to where updates can change it. The manifest comes last, and only when all other files are there: from then on the game
/// reads the copy. Bundles stay in the package.
/// </summary>
sealed class FirstTransfer(PatchSystem.UIApi ui, bool hasInstalledList)
{
    const long SpareBytes = 10 << 20;
    const float PollingInterval = 0.5f;

    readonly string _target = ProjectPath.persistentDataPath_StreamingAssets;
    /// <summary>Bytes that the copy needs, when the disk has not so many; else 0.</summary>
    long _needed;

    internal IEnumerable<float> Run()
    {
        ui.Show("准备更新补丁文件");
        PatchSystem.EnsureDirectory(_target, true);
        foreach (float wait in Application.platform == RuntimePlatform.Android ? Unpack() : Copy()) yield return wait;
        if (_needed == 0) yield break;
        foreach (float wait in ui.TellDiskIsFull(_needed)) yield return wait;
    }

    IEnumerable<float> Copy()
    {
        UDebug.Ensure(hasInstalledList, "The data to copy is not the installed one");
        List<string> paths = [];
        AssetsVersionManifest.CollectLocalAssets(ProjectPath.streamingAssetsPath, paths, withVersionFile: true, withAssetBundles: false);
        long size = paths.Sum(path => Math.Max(0L, NativeAPI.GetFileSize(Source(path))));
        if (size < 1 || !HasRoom(paths.Count, size)) yield break;
        bool hasList = paths.Remove(AssetsVersionManifest.FileName);
        ui.Show("游戏资源解压中，不消耗流量…");
        bool isWhole = true;
        var share = new FrameShare();
        using (var copies = new NewFiles())
        {
            for (int i = 0; i < paths.Count; i++)
            {
                ui.SetProgress?.Invoke((float)i / paths.Count);
                if (UDebug.enabled) ui.SetRawText?.Invoke(paths[i], true);
                isWhole &= Try(() => Add(copies, paths[i]));
                if (share.IsUsedUp)
                {
                    yield return 0;
                    share = new FrameShare();
                }
                if (!copies.IsFull && i < paths.Count - 1) continue;
                // Writing can take long, so a worker thread does it.
                foreach (float wait in BackgroundWork.Run(() => isWhole &= Try(copies.Finish))) yield return wait;
            }
            if (hasList && isWhole && Try(() => Add(copies, AssetsVersionManifest.FileName))) Try(copies.Finish);
        }
        ui.ClearText();
    }

    void Add(NewFiles copies, string path)
    {
        string destination = StringUtils.CombinePath(_target, path);
        Directory.CreateDirectory(Path.GetDirectoryName(destination)!);
        if (UDebug.enabled) ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "Copy file from '{0}' -> '{1}'.", Source(path), destination);
        copies.Add(destination, overwrite: true, unfinished => File.Copy(Source(path), unfinished));
    }

    static string Source(string path) => StringUtils.CombinePath(ProjectPath.streamingAssetsPath, path);

    static bool Try(Action step)
    {
        try
        {
            step();
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(PatchSystem.GroupName, e);
            return false;
        }
    }

    /// <summary>The data lies in a package, which the game knows how to unpack.</summary>
    IEnumerable<float> Unpack()
    {
        if (ui.Android_UnpackFromAPK is not { } unpack) yield break;
        string package = Application.dataPath;
        using WorkerTask work = WorkerPool.Shared.Queue(() => Utils.PCall(() => unpack(package, _target, ui, HasRoom), PatchSystem.GroupName));
        ui.Show("游戏资源解压中，不消耗流量…");
        while (!work.ended)
        {
            yield return PollingInterval;
            if (ui.GetProgressValue != null) ui.SetProgress?.Invoke(ui.GetProgressValue());
            if (UDebug.enabled && ui.GetFilesInfo?.Invoke().text is { Length: > 0 } text) ui.SetRawText?.Invoke(text, true);
        }
        ui.ClearText();
    }

    bool HasRoom(int count, long size)
    {
        bool hasRoom = NativeAPI.GetDiskFreeSpace(_target) >= size + SpareBytes;
        _needed = hasRoom ? 0 : size + SpareBytes;
        return hasRoom;
    }
}
