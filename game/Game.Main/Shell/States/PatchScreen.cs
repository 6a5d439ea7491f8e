using System;
using Launcher;
using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace PlumeGame;

/// <summary>The loading screen during an update, and what the update has changed.</summary>
sealed class PatchScreen
{
    const string Bundles = "AssetBundles/";

    readonly InstalledData _installed = new();

    internal PatchScreen()
    {
        // The bar only moves forward, and the launcher has filled it.
        SimpleProgressUIBaseAPI.Reset();
        Slots = new PatchSystem.UIApi
        {
            SetText = static (text, _) => SimpleProgressUIBaseAPI.SetText(text),
            SetRawText = static (text, _) => SimpleProgressUIBaseAPI.SetRawText(text),
            AppendRawText = static (text, _) => SimpleProgressUIBaseAPI.AppendRawText(text),
            SetVersion = SetVersion,
            Reset = SimpleProgressUIBaseAPI.Reset,
            IsOpened = static () => SimpleProgressUIBaseAPI.isOpened,
            SetProgress = SetProgress,
            GetProgressValue = () => _installed.Progress,
            NotifyPatchFileDownloaded = Note,
            GetFilesInfo = () => (_installed.FileCount, _installed.TotalSize, _installed.FileName),
            IsBuiltinAssetBundle = static (name, _) => InstalledData.Has($"{Bundles}{name}.ab"),
            Android_UnpackFromAPK = _installed.Unpack,
        };
    }

    internal PatchSystem.UIApi Slots { get; }
    /// <summary>The version of the data that the loading screen shows.</summary>
    internal int Version { get; private set; }
    internal bool HasChanged { get; private set; }

    /// <summary>What the launcher has read before the game began is out of date: code, default bundles or settings.</summary>
    internal bool NeedsRestart { get; private set; }

    void SetVersion(string application, int data)
    {
        Version = data;
        SimpleProgressUIBaseAPI.SetVersion(application, data, null);
    }

    static void SetProgress(float progress)
    {
        if (progress == 0) SimpleProgressUIBaseAPI.Reset();
        SimpleProgressUIBaseAPI.SetProgress(progress, false);
    }

    void Note(string file)
    {
        HasChanged = true;
        string path = StringUtils.MakeRelativePath(ProjectPath.persistentDataPath_StreamingAssets, file);
        NeedsRestart |= path.StartsWith("Images/", StringComparison.Ordinal) || path.EndsWith(".cfg", StringComparison.Ordinal)
            || path.StartsWith(Bundles + "DefaultAssetBundleManifest", StringComparison.Ordinal) || path == Bundles + "BundleInfo.json";
    }
}
