using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Localization;
using Morvek.Modules.Downloader;
using Languages = Morvek.Localization.Localization.Helper;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using DiffStatus = Morvek.Modules.PatchSystem.AssetsVersionManifest.DiffStatus;
using Status = Morvek.Modules.PatchSystem.PatchSystem.Status;

namespace Morvek.Modules.PatchSystem;

/// <summary>One run of the patch system, from the question for the newest version to the data that has it.</summary>
sealed class PatchFlow(PatchSystem owner, PatchSystem.UIApi ui)
{
    const int EveryOtherStatus = ~(1 << (int)DiffStatus.Equal);
    const long MostWaitMS = 60_000;

    readonly string _platform = EngineUtils.buildPlatform.ToString(), _appVersion = PatchSystem.GetAppVersion();
    readonly List<(DiffStatus Status, AssetsVersionManifest.Asset Asset)> _diff = [];
    /// <summary>Whether the local manifest is that of the device's copy, which an update can change, and not the installed one.</summary>
    bool _hasOwnList;
    bool _isRepair;
    string? _answer;
    /// <summary>Whether the last question was answered, if only with a refusal; and whether the server has no such file.</summary>
    bool _isServerThere, _isMissing;

    int LocalVersion => owner.localManifest?.version ?? 0;

    internal IEnumerator<float> Run()
    {
        owner.status = Status.Start;
        owner.ClearManifests();
        if (!PatchSystem.IsEnabled())
        {
            ui.ClearText();
            owner.status = Status.Finished;
            yield break;
        }
        ui.SetVersion?.Invoke(_appVersion, 0);
        ui.Show("开始补丁更新流程");
        ReadLocalManifest();

        foreach (float wait in FindVersion()) yield return wait;
        if (owner.remoteVersionInfo is not { } wanted || !IsUsable(wanted))
        {
            if (owner.remoteVersionInfo is { } other) TellUnusable(other);
            End(Status.Break, "获取最新补丁版本信息结束");
            yield break;
        }
        if (wanted.resVersion == PatchSystem.refusedVersion)
        {
            ULogFile.Shared.instance.GLogWarning(PatchSystem.GroupName, "Resource version {0} is left out: the game could not start with it.", wanted.resVersion);
            End(Status.Break, "获取最新补丁版本信息结束");
            yield break;
        }
        if (_hasOwnList && LocalVersion > wanted.resVersion)
        {
            foreach (float wait in LeaveForeignVersion(wanted)) yield return wait;
        }
        _isRepair = LocalPrefs.GetInt(PatchSystem.PrefsKey_PatchSystem_SelfValidation) != 0;
        using var turn = new UpdateTurn();
        if (_isRepair || LocalVersion < wanted.resVersion)
        {
            foreach (float wait in WaitFor(turn)) yield return wait;
        }
        if (!_isRepair && LocalVersion >= wanted.resVersion)
        {
            End(Status.Successed, "当前已经是最新版本，补丁更新流程结束");
            yield break;
        }
        if (!turn.IsTaken)
        {
            ULogFile.Shared.instance.GLogWarning(PatchSystem.GroupName, "There is no update in this start: another game is still busy with the data.");
            End(Status.Break, "获取最新补丁版本信息结束");
            yield break;
        }

        // The server's list can be behind this device. A repair brings the files of the device's own version then: older ones would count as newer.
        foreach (float wait in FetchRemoteManifest(wanted, Math.Max(wanted.resVersion, LocalVersion))) yield return wait;
        if (owner.remoteManifest == null)
        {
            End(Status.Break, "下载最新版本补丁清单结束");
            yield break;
        }
        yield return 0;

        if (!ProjectPath.hasAssetsTransferred)
        {
            foreach (float wait in new FirstTransfer(ui, !_hasOwnList).Run()) yield return wait;
            // The game goes on with what is installed.
            if (!UDebug.Ensure(ProjectPath.hasAssetsTransferred, "hasAssetsTransferred = true"))
            {
                End(Status.Break, "补丁文件下载过程出现缺失错误！");
                yield break;
            }
        }
        // The copy may have newer settings than those that were read from the package.
        Config.RemoveAllNonBuiltinConfigs();
        foreach (float wait in Compare()) yield return wait;
        PatchSystem.PrepareDownloadWorkingDirectory(false);
        // Asked before the update, which may write the new version into the local manifest.
        bool isNewer = LocalVersion < owner.remoteManifest.version;
        var update = new PatchUpdate(owner, ui, _diff, _hasOwnList);
        if (_diff.Count > 0)
        {
            foreach (float wait in update.Run()) yield return wait;
            if (!update.IsWhole)
            {
                End(Status.Break, "补丁文件下载过程出现缺失错误！");
                yield break;
            }
        }
        int saved = 0;
        if (isNewer)
        {
            foreach (float wait in BackgroundWork.Run(() => saved = update.SaveManifest())) yield return wait;
        }
        if (saved == 0)
        {
            ui.Show("版本补丁更新结束");
            ui.SetVersion?.Invoke(_appVersion, LocalVersion);
            ForgetRepair();
            owner.status = Status.Finished;
            yield break;
        }
        ui.SetVersion?.Invoke(_appVersion, saved);
        End(Status.Successed, "版本补丁更新完成");
    }

    void End(Status status, string text)
    {
        if (status != Status.Break) ForgetRepair();
        ui.Show(text);
        ui.SetProgress?.Invoke(1);
        owner.status = status;
    }

    /// <summary>Only when it is done: the player may end the game meanwhile, or the server lack what is needed.</summary>
    void ForgetRepair()
    {
        if (!_isRepair) return;
        LocalPrefs.DeleteKey(PatchSystem.PrefsKey_PatchSystem_SelfValidation);
        LocalPrefs.Save();
    }

    /// <summary>
    /// Another game may be at an update of the same data. Afterwards this one has it too, and the game hears what has changed since it was started: every
    /// file, if that was the installed data, whose list names none.
    /// </summary>
    IEnumerable<float> WaitFor(UpdateTurn turn)
    {
        if (turn.TryTake()) yield break;
        ui.Show("补丁文件下载中...");
        // The other game may have been put away, and rest.
        for (long end = Environment.TickCount64 + MostWaitMS; !turn.TryTake() && Environment.TickCount64 < end;) yield return 1;
        AssetsVersionManifest? before = owner.localManifest;
        ReadLocalManifest();
        if (before != null && owner.localManifest != null) before.Diff(owner.localManifest, _diff, out _);
        foreach ((DiffStatus status, AssetsVersionManifest.Asset asset) in _diff)
        {
            if (status != DiffStatus.Equal)
                Utils.PCall(ui.NotifyPatchFileDownloaded, StringUtils.CombinePath(ProjectPath.persistentDataPath_StreamingAssets, asset.fullPath));
        }
        _diff.Clear();
        EngineObject.DestroyImmediate(before);
        Config.RemoveAllNonBuiltinConfigs();
    }

    /// <summary>
    /// Others can answer for the server, and bring a version whose number it may never reach: the device would get no update again. So data of a version that
    /// the server does not have counts as version 0. A server that is behind the installed game changes nothing.
    /// </summary>
    IEnumerable<float> LeaveForeignVersion(PatchSystem.RemoteVersionInfo wanted)
    {
        bool isBuiltin = true;
        if (ReadManifest(StreamingAssetsLoader.LoadText(AssetsVersionManifest.FileName, ref isBuiltin), "The installed list")?.version > wanted.resVersion) yield break;
        foreach (float wait in FetchManifest(wanted, LocalVersion, static _ => true)) yield return wait;
        if (!_isMissing) yield break;
        ULogFile.Shared.instance.GLogWarning(
            PatchSystem.GroupName, "The server has version {0}, and none {1}, which is on this device: that one gives way.", wanted.resVersion, LocalVersion);
        owner.localManifest!.version = 0;
    }

    /// <summary>Without a list that can be read, the data counts as version 0.</summary>
    void ReadLocalManifest()
    {
        bool isBuiltin = false;
        string text;
        using (StreamingAssetsLoader.FallbackToBuiltinResources.Scope()) text = StreamingAssetsLoader.LoadText(AssetsVersionManifest.FileName, ref isBuiltin);
        if (text.Length == 0) ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "Local {0} file is missing.", AssetsVersionManifest.FileName);
        owner.localManifest = text.Length > 0 ? ReadManifest(text, "The local " + AssetsVersionManifest.FileName) : null;
        _hasOwnList = owner.localManifest != null && !isBuiltin;
        if (owner.localManifest is not { } local) return;
        UDebug.Ensure(local.platform == _platform, $"AssetsVersionManifest.platform '{local.platform}' does not match with current system '{_platform}'");
        ui.SetVersion?.Invoke(_appVersion, local.version);
    }

    /// <summary>
    /// Asks for the version that this device has to have. The player's region and languages can be those of an earlier version of the game, or of an update,
    /// and the server know them no longer. Then those count with which the game was installed: nobody is left without updates.
    /// </summary>
    IEnumerable<float> FindVersion()
    {
        Locale.ReadLocaleInfo(out LocaleInfo own);
        Locale.ReadInstalledLocaleInfo(out LocaleInfo installed);
        string[] lists = [Assets.UpdateInfoURL, PatchSystem.installedRegionVersioningURL];
        foreach (string url in lists.Where(static url => url.Length > 0).Distinct())
        {
            foreach (float wait in Fetch(url, "正在获取远程补丁版本控制文件", inAll: true)) yield return wait;
            if (!string.IsNullOrEmpty(_answer)) Utils.PCall(() => ReadVersion(url, own, installed), PatchSystem.GroupName);
            if (!_isServerThere || IsUsable(owner.remoteVersionInfo)) yield break;
        }
    }

    void ReadVersion(string url, LocaleInfo own, LocaleInfo installed)
    {
        if (!JsonNode.TryParse(_answer, out JsonNode? list, out string fault))
        {
            ULogFile.Shared.instance.GLogError(PatchSystem.GroupName, "There is no update: {0} cannot be read: {1}", url, fault);
            return;
        }
        PatchSystem.RemoteVersionInfo? version = Find(own);
        if (!IsUsable(version) && (own.region, own.languagesMask) != (installed.region, installed.languagesMask)) version = Find(installed) ?? version;
        owner.remoteVersionInfo = version;

        PatchSystem.RemoteVersionInfo? Find(LocaleInfo locale)
        {
            PatchSystem.ParseCurrentRemoteVersionInfoFromJSON(
                list, out PatchSystem.RemoteVersionInfo? found, _platform, locale.region.ToString(), Languages.ConvertLanguageMaskToTag(locale.languagesMask),
                _appVersion);
            return found;
        }
    }

    /// <summary>Whether the version is one for this version of the game, and says where its files are.</summary>
    bool IsUsable(PatchSystem.RemoteVersionInfo? version) => version?.appVersion == _appVersion && version.TryGetAssetsRootURL(out _);

    void TellUnusable(PatchSystem.RemoteVersionInfo version)
    {
        if (version.appVersion != _appVersion)
            ULogFile.Shared.instance.GLogWarning(
                PatchSystem.GroupName, "There is no update: the server's is for version {0} of the game, and this is {1}", version.appVersion, _appVersion);
        else
            ULogFile.Shared.instance.GLogError(
                PatchSystem.GroupName, "There is no update: the server's list names no \"assetsRootURL\" for resource version {0}", version.resVersion);
    }

    IEnumerable<float> FetchRemoteManifest(PatchSystem.RemoteVersionInfo wanted, int version)
    {
        ui.Show("下载最新补丁版本清单");
        return FetchManifest(wanted, version, url =>
        {
            ReadRemoteManifest(_answer!, url, version);
            return owner.remoteManifest != null;
        });
    }

    /// <summary>Asks one place after the other for the list of a version. The files are then fetched from where it came from.</summary>
    /// <param name="take">Gets the address of a list that has come, and answers whether it can be used. Runs on a worker thread.</param>
    IEnumerable<float> FetchManifest(PatchSystem.RemoteVersionInfo wanted, int version, Predicate<string> take)
    {
        bool isMissing = false;
        foreach (string root in wanted.GetRoots())
        {
            Assets.DownloadURL = root;
            string url = UrlOfManifest(root, version);
            foreach (float wait in Fetch(url, null)) yield return wait;
            isMissing |= _isMissing;
            if (string.IsNullOrEmpty(_answer)) continue;
            bool isTaken = false;
            foreach (float wait in BackgroundWork.Run(() => isTaken = take(url))) yield return wait;
            if (isTaken) yield break;
        }
        _isMissing = isMissing;
    }

    static string UrlOfManifest(string root, int version) =>
        StringUtils.CombinePath(root, $"{AssetsVersionManifest.FileNameWithoutExtension}_{version}{AssetsVersionManifest.Extension}");

    /// <summary>An empty list, or that of an older version, would count as an update which the device then never gets.</summary>
    void ReadRemoteManifest(string text, string url, int version)
    {
        if (ReadManifest(text, url) is not { } manifest) return;
        if (manifest.version >= version && manifest.assets.Count > 0) owner.remoteManifest = manifest;
        else ULogFile.Shared.instance.GLogError(
            PatchSystem.GroupName, "{0} is not used: it has {1} files of version {2}", url, manifest.assets.Count, manifest.version);
    }

    /// <summary>Null for a manifest that cannot be read or has a fault; the log says why.</summary>
    static AssetsVersionManifest? ReadManifest(string text, string source)
    {
        if (Utility.LoadFromJson<AssetsVersionManifest>(text) is not { } manifest) return null;
        if (manifest.FindFault() is not { } fault) return manifest;
        ULogFile.Shared.instance.GLogError(PatchSystem.GroupName, "{0} is not used: {1}", source, fault);
        return null;
    }

    /// <summary>Downloads a text into <see cref="_answer"/>, which stays null when all attempts have failed.</summary>
    /// <param name="inAll">Whether the time limit is that of the whole answer, and not that of a pause in it: a long list takes its time on a slow line.</param>
    IEnumerable<float> Fetch(string url, string? text, bool inAll = false)
    {
        _answer = null;
        for (int left = Retries.PatchList; left >= 0; left--)
        {
            if (text != null) ui.Show(text);
            using WebRequest request = PatchSystem.WebRequest(url, 0);
            var watch = new TransferWatch(request.timeout * 1000L);
            if (!inAll) request.timeout = 0;
            request.Send();
            while (!request.isDone && (inAll || !watch.HasStopped(request.downloadedBytes))) yield return 0;
            _isServerThere = request is { isDone: true, result: WebRequestResult.Success or WebRequestResult.ProtocolError };
            _isMissing = request is { isDone: true, responseCode: 403 or 404 };   // stores that list nothing refuse what they do not have
            if (request is { isDone: true, result: WebRequestResult.Success, error: null or "" })
            {
                _answer = request.downloadHandler!.text;
                yield break;
            }
            if (left == 0)
                ULogFile.Shared.instance.GLogWarning(PatchSystem.GroupName, "Download '{0}' failed: {1}, error: '{2}'", url, request.result,
                    request.isDone ? request.error : "the server is silent");
        }
    }

    /// <summary>Lists the files that differ from the server's version. Bundles that the installed package has are left out.</summary>
    IEnumerable<float> Compare()
    {
        ui.Show("扫描本地资源文件");
        foreach (float wait in BackgroundWork.Run(FindDifferences)) yield return wait;
        _diff.RemoveAll(pair => pair.Status == DiffStatus.Equal || pair.Status == DiffStatus.New && IsBuiltin(pair.Asset));
        if (UDebug.enabled) AssetsVersionManifest.DumpDiffResult(_diff, "<Current VS. Remote>", EveryOtherStatus);
    }

    void FindDifferences()
    {
        string root = ProjectPath.GetAssetRoot();
        // Without files in the copy all are new.
        AssetsVersionManifest current = AssetsVersionManifest.Scan(root, out _, computeFileHash: false) ?? DataAsset.Create<AssetsVersionManifest>();
        current.Diff(owner.remoteManifest!, _diff, out _, path => NativeAPI.HashFileMD5(StringUtils.CombinePath(root, path)));
    }

    bool IsBuiltin(AssetsVersionManifest.Asset asset)
    {
        if (asset.extension != "ab" || asset.basePath != "AssetBundles" || ui.IsBuiltinAssetBundle?.Invoke(asset.name, asset.md5) != true) return false;
        if (UDebug.enabled) ULogFile.Shared.instance.GLog(PatchSystem.GroupName, "Ignore builtin assetbundle: '{0}'", asset.name);
        return true;
    }
}
