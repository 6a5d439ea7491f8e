using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.Downloader;
using DiffStatus = Morvek.Modules.PatchSystem.AssetsVersionManifest.DiffStatus;

namespace Morvek.Modules.PatchSystem;

/// <summary>
/// Fetches the files that differ, and brings them to their places. Until all are there nothing changes; then a list of what is to be done is
/// written first, so that also a program that is killed in between ends with all old or all new files.
/// </summary>
sealed class PatchUpdate(PatchSystem owner, PatchSystem.UIApi ui, List<(DiffStatus Status, AssetsVersionManifest.Asset Asset)> diff, bool hasOwnList)
{
    /// <summary>Bytes for the lists that are written besides the files.</summary>
    const long SpareBytes = 1 << 20;

    readonly Dictionary<DownloadContent, AssetsVersionManifest.Asset> _assets = [];
    DownloadRequestBatch _batch = null!;
    AssetsVersionManifest? _newManifest;

    /// <summary>Whether every file has come to its place.</summary>
    internal bool IsWhole { get; private set; }

    bool IsNewVersion => (owner.localManifest?.version ?? 0) < owner.remoteManifest!.version;

    static string Cache => Assets.DownloadDataPath;

    internal IEnumerable<float> Run()
    {
        ui.SetProgress?.Invoke(0);
        ui.Show(Application.internetReachability switch
        {
            NetworkReachability.NotReachable => "当前设备网络不可用",
            NetworkReachability.ReachableViaCarrierDataNetwork => "当前设备使用数据流量",
            _ => "当前设备使用局域网络",
        });
        yield return 1;
        ui.Show("准备下载补丁文件");
        yield return 1;
        Fill();
        long needed = SpareBytes + _batch.contents.Values.Sum(static content => (long)(content.size - Math.Min(content.size, content.GetDownloadedBytes())));
        if (NativeAPI.GetDiskFreeSpace(Cache) < needed)
        {
            foreach (float wait in ui.TellDiskIsFull(needed)) yield return wait;
            yield break;
        }
        foreach (float wait in Download()) yield return wait;
        foreach (float wait in MoveAll()) yield return wait;
    }

    /// <summary>Writes down the version that the data has now, unless the list of moves has done so. Gives that version, or 0.</summary>
    internal int SaveManifest()
    {
        AssetsVersionManifest manifest = _newManifest ?? owner.remoteManifest!;
        string path = StringUtils.CombinePath(ProjectPath.persistentDataPath_StreamingAssets, AssetsVersionManifest.FileName);
        try
        {
            if (_newManifest == null) Write(manifest, path);
            PatchSystem.PrepareDownloadWorkingDirectory(true);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.GLogException(PatchSystem.GroupName, e);
            return 0;
        }
        ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "New AssetsVersionManifest has been saved: '{0}', version = {1}", path, manifest.version);
        return manifest.version;
    }

    static void Write(AssetsVersionManifest manifest, string path) =>
        FileUtils.MakeFile(path, overwrite: true, unfinished => File.WriteAllText(unfinished, RecordJson.Write(manifest, indented: true)));

    /// <summary>Downloads the files. The batch repeats those that fail; when that does not help, the player hears of it, and a new batch begins.</summary>
    IEnumerable<float> Download()
    {
        for (int attempt = 0; ; attempt++)
        {
            if (attempt > 0)
            {
                // Another place may have what this one has not.
                Assets.DownloadURL = owner.remoteVersionInfo!.GetRootAfter(Assets.DownloadURL);
                Fill();
            }
            ui.SetText?.Invoke("下载补丁文件开始, 共计大小：", false);
            yield return 1;
            ui.AppendRawText?.Invoke(StringUtils.FormatMemorySize((long)_batch.downloadSize), true);
            _batch.SendRequest();
            // From now on each start brings some more of the files, however it ends.
            Utils.PCall(PatchSystem.onLooked);
            while (!_batch.isDone)
            {
                yield return 1;
                string size = StringUtils.FormatMemorySize((long)_batch.downloadedBytes);
                using (UDebug.ChangeColor(ColorIndex.Yellow)) UDebug.Print($"Waiting for downloading [{(int)(_batch.progress * 100)}%][{size}]...");
                ui.Show("补丁文件下载中...");
                ui.SetProgress?.Invoke(_batch.progress);
            }
            if (_batch.result != DownloadRequestBase.Result.Failed) yield break;
            ULogFile.Shared.instance.GLogError(PatchSystem.GroupName, "Failed to download versions with error '{0}'.", _batch.error);
            if (Application.internetReachability == NetworkReachability.NotReachable || attempt >= Downloader.Downloader.MaxRetryTimes) break;
            ui.Show("补丁文件下载失败，继续重试");
        }
        // The installed data is whole, and the next start tries again.
        ui.Show("补丁文件下载失败，以当前版本继续");
        yield return PatchSystem.UIApi.LastWordsSec;
    }

    void Fill()
    {
        _batch = DownloadRequestBatch.Create();
        _assets.Clear();
        foreach ((DiffStatus status, AssetsVersionManifest.Asset asset) in diff)
        {
            if (status == DiffStatus.Delete) continue;
            string name = asset.ToString(), path = StringUtils.CombinePath(Cache, name);
            Utility.CreateDirectoryIfNecessary(path);
            DownloadContent content = DownloadContent.Get(Assets.GetDownloadURL(name), path, asset.md5, (ulong)asset.size);
            _batch.AddContent(content);
            _assets[content] = asset;
            if (UDebug.enabled)
                ULogFile.Shared.instance.GLog(
                    PatchSystem.GroupName, "Prepare to download file: '{0}', size: {1}", content.url, StringUtils.FormatMemorySize(asset.size));
        }
    }

    IEnumerable<float> MoveAll()
    {
        List<DownloadContent> arrived = [];
        foreach (DownloadContent content in _batch.contents.Values)
        {
            if (content.status == DownloadContent.Status.Downloaded) arrived.Add(content);
            else ULogFile.Shared.instance.GLogError(PatchSystem.GroupName, "Download file from '{0}' failed.", content.url);
        }
        bool hasAll = arrived.Count == _batch.contents.Count;
        // A part of a new version fits neither the old files nor the new ones, so it waits for the next attempt. A repair of the present version works
        // file by file.
        if (!hasAll && IsNewVersion) yield break;

        var moves = new PendingMoves();
        foreach (DownloadContent content in arrived) moves.Add(Path.GetRelativePath(Cache, content.savePath), _assets[content].fullPath);
        foreach (float wait in BackgroundWork.Run(() => Save(moves, hasAll))) yield return wait;
        bool isMoved = true;
        var share = new FrameShare();
        for (int i = 0; i < moves.Count; i++)
        {
            isMoved &= moves.Run(i, out string path);
            if (i < arrived.Count) Utils.PCall(ui.NotifyPatchFileDownloaded, path);
            if (!share.IsUsedUp) continue;
            yield return 0;
            share = new FrameShare();
        }
        IsWhole = hasAll && isMoved;
        // The next start moves what could not be moved now.
        if (isMoved) PendingMoves.Forget();
    }

    void Save(PendingMoves moves, bool hasAll)
    {
        if (hasAll) AddEnd(moves);
        moves.Save();
    }

    /// <summary>Old files go, and the version is written down, when all new files have their places.</summary>
    void AddEnd(PendingMoves moves)
    {
        List<string> stale = [];
        // Under the same name in other capitals the old file would be found in the place of the new one.
        HashSet<string> present = new(owner.remoteManifest!.assets.Select(static asset => asset.fullPath), StringComparer.OrdinalIgnoreCase);
        foreach ((DiffStatus status, AssetsVersionManifest.Asset asset) in diff)
        {
            if (status != DiffStatus.Delete) continue;
            if (PatchSystem.IsStrictDirectory(asset.fullPath) || present.Contains(asset.fullPath)) stale.Add(asset.fullPath);
            else if (UDebug.enabled) ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "Skip delete file: '{0}'", asset.fullPath);
        }
        stale.AddRange(FindOldBundles());
        foreach (string path in stale) moves.AddDeletion(path);
        if (!IsNewVersion) return;
        _newManifest = MakeManifest(stale);
        Write(_newManifest, StringUtils.CombinePath(Cache, AssetsVersionManifest.FileName));
        moves.Add(AssetsVersionManifest.FileName, AssetsVersionManifest.FileName);
    }

    /// <summary>
    /// Bundles have a hash in their names, so a new version leaves those before it, update for update. The last of them stays: another game in the same
    /// folder may still play with it.
    /// </summary>
    IEnumerable<string> FindOldBundles()
    {
        HashSet<string> present = [.. owner.remoteManifest!.assets.Select(BundleOf)];
        return diff.Where(pair => pair.Status == DiffStatus.Delete && BundleOf(pair.Asset) is { Length: > 0 } bundle && present.Contains(bundle))
            .GroupBy(static pair => BundleOf(pair.Asset), static pair => pair.Asset.fullPath)
            .SelectMany(static old => old.OrderByDescending(TimeOf).Skip(1));
    }

    static DateTime TimeOf(string path) => File.GetLastWriteTimeUtc(StringUtils.CombinePath(ProjectPath.persistentDataPath_StreamingAssets, path));

    /// <summary>The bundle's id; "" for other files, and for bundles that have no hash.</summary>
    static string BundleOf(AssetsVersionManifest.Asset asset)
    {
        if (asset.extension != "ab" || asset.basePath != "AssetBundles") return "";
        string id = AssetsVersionManifest.DetachSuffixHash32(asset.name, out string hash);
        return hash.Length > 0 ? id : "";
    }

    /// <summary>The server's manifest, or that of the copy with the changes, which also names files that the server no longer has.</summary>
    AssetsVersionManifest MakeManifest(List<string> stale)
    {
        AssetsVersionManifest remote = owner.remoteManifest!;
        if (!hasOwnList || owner.localManifest is not { } local) return remote;
        int changes = 0;
        Dictionary<string, int>? paths = null, extensions = null;
        Dictionary<string, AssetsVersionManifest.Asset>? known = null;
        foreach (AssetsVersionManifest.Asset asset in _assets.Values)
        {
            if (local.UpdateAssetInfo(asset.fullPath, asset.md5, asset.size, ref paths, ref extensions, ref known)) changes++;
        }
        if (changes == 0) return remote;
        local.RemoveAssets(stale);
        (local.version, local.platform) = (remote.version, remote.platform);
        local.buildTime = DateTime.Now.ToString("yyyy-MM-dd HH:mm:ss", CultureInfo.InvariantCulture);
        ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "File count compare: {0} VS. {1}", local.totalFileCount, remote.totalFileCount);
        ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "Total size compare: {0} VS. {1}", local.totalSize, remote.totalSize);
        return local;
    }
}
