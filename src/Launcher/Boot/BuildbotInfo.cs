/*
 * Keeps what the "buildbot" object of the settings file says about the build, read when the
 * singleton is initialised. Reload clears the fields before it fills them, so a file without that
 * object leaves 0, false and empty strings, not the values of an earlier read.
 */
using System;
using Engine;
using Morvek.Base;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Launcher;

/// <summary>What the build pipeline notes in "Global.cfg". Builds for players leave the machine's details out.</summary>
public sealed class BuildbotInfo : Singleton<BuildbotInfo>
{
    public const string CfgName = Config.Key_Global + Config.Ext;

    public int buildNumber;
    public string buildbotName = "", buildbotIP = "", buildbotDeviceID = "", applicationIdentifier = "";
    public bool buildAppBundle;
    public string buildTarget = "", pkgDownloadURL = "";

    protected override void OnInitialize() => Reload();

    /// <summary>Reads the installed settings, not those of the device's copy.</summary>
    public bool Reload()
    {
        Reset();
        try
        {
            // Disposed on leaving the try block, also by the early return, so the fallback holds
            // for this read only.
            using var fallback = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
            bool builtin = true;
            string text = StreamingAssetsLoader.LoadText(CfgName, ref builtin, true, true);
            if (JsonNode.Parse(text)?["buildbot"] is not { IsObject: true } build) return false;
            // The keys are the field names, so renaming a field also changes the key that is
            // looked up. A result of -1 means the object has no number, while 0 stays when there
            // is no object.
            buildNumber = build.Get(nameof(buildNumber), -1);
            buildTarget = build.Get(nameof(buildTarget), "");
            buildbotDeviceID = build.Get(nameof(buildbotDeviceID), "");
            buildbotIP = build.Get(nameof(buildbotIP), "");
            buildbotName = build.Get(nameof(buildbotName), "");
            pkgDownloadURL = build.Get(nameof(pkgDownloadURL), "");
            applicationIdentifier = build.Get(nameof(applicationIdentifier), "");
            buildAppBundle = build.Get(nameof(buildAppBundle), false);
            return true;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    public void Reset()
    {
        (buildNumber, buildAppBundle) = (0, false);
        buildbotName = buildbotIP = buildbotDeviceID = applicationIdentifier = buildTarget = pkgDownloadURL = "";
    }
}
