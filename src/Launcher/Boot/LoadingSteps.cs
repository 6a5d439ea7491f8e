/*
 * Runs the loading steps one after another as a routine and moves the progress bar at fixed
 * points, from 0.125 to 1. The server list and the advertising id are only started here, while the
 * cache clean-up, the debug phase, the SDKs and the default resources are waited for in turn.
 * BehaviourEntry.Load yields Run and launches the game once it has ended.
 */
using System;
using System.Collections;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using Morvek.Services.Authentication;
using Morvek.SocialPlatforms;
using PlumeGame;
using ElementMask = Launcher.SimpleProgressUIBase.ElementMask;

namespace Launcher;

/// <summary>What is made ready behind the loading screen, before the game's own code starts.</summary>
static class LoadingSteps
{
    /// <summary>
    /// One step of 0.01 about each second: from 0.5, where the wait for the resources begins, fifty
    /// steps or some fifty seconds would fill the bar.
    /// </summary>
    const int CreepIntervalMS = 999, ReportIntervalFrames = 60;
    const float CreepStep = 0.01f;
    /// <summary>
    /// The wait goes on while the status is at or below this number; only a higher one counts as
    /// finished.
    /// </summary>
    const DefaultResources.Status LastStatusWhileLoading = (DefaultResources.Status)9999;

    static readonly WaitForEndOfFrame s_endOfFrame = new();

    /// <summary>The steps run inside the routine that yields them: a failure of one ends them all, and nothing waits for it.</summary>
    internal static IEnumerator Run(GameObject owner)
    {
        // SetUp opened the screen with the background alone; this call adds the bar, the text and
        // the version.
        SimpleProgressUI.Open(
            ElementMask.Background | ElementMask.ProgressBar | ElementMask.Text | ElementMask.Version, 0, "", SimpleProgressUIBase.BarColor_0);
        Utils.PCall(ServerListAhead.StartPreDownloadingTasks);
        RequestAdvertisingId();
        SimpleProgressUI.SetVersion(ServerListDataHelper.GetCurrentAppVersion(), 0, null);
        yield return OldCaches.ClearOldVersionAppCaches();
        SimpleProgressUI.SetProgress(0.125f, false);
        // Ensure returns null while some camera clears the screen, including the temporary one
        // made during set-up, so the camera passed on may be null.
        yield return RuntimeAssetBundleChecker.ProcessDebugPhase(owner, FirstCamera.Ensure(owner));
        yield return s_endOfFrame;
        SimpleProgressUI.SetProgress(0.25f, false);
        yield return SetupAllSDK();
        SimpleProgressUI.SetProgress(0.5f, false);
        yield return s_endOfFrame;
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_Loading);
        yield return WaitForDefaultResources();
        SimpleProgressUI.SetProgress(1, false);
    }

    static IEnumerator WaitForDefaultResources()
    {
        // Without an instance the loop is skipped, and loading goes on after one end of frame.
        DefaultResources? resources = DefaultResources.sharedInstance;
        yield return s_endOfFrame;
        long last = Utils.GetSystemTicksMS();
        while (resources != null && resources.m_status <= LastStatusWhileLoading)
        {
            if (UDebug.enabled && Time.frameCount % ReportIntervalFrames == 0)
                UDebug.Print($"Waiting for DefaultResources[{resources.m_status}] initialization...");
            // The time counts from the start of the wait, so if downloading begins after more than
            // 999 ms, the first step comes at once.
            if (resources.m_status >= DefaultResources.Status.Downloading && Utils.GetSystemTicksMS() - last > CreepIntervalMS)
            {
                last = Utils.GetSystemTicksMS();
                SimpleProgressUI.SetProgress(SimpleProgressUI.GetProgress() + CreepStep, true);
            }
            yield return s_endOfFrame;
        }
    }

    static void RequestAdvertisingId()
    {
        // Elsewhere nothing is asked. The answer comes through the callback, so no later step may
        // rely on the id being stored already.
        if (!Application.isMobilePlatform) return;
        ULogFile.Shared.instance.Log("Application.RequestAdvertisingIdentifierAsync -> ...");
        Application.RequestAdvertisingIdentifierAsync(static (id, isTrackingEnabled, error) =>
        {
            if (isTrackingEnabled && id.Length > 0) EngineAPIWrapper.RuntimePrefs.Set("ADVERTISING_IDENTIFIER", id);
            // The id itself belongs to the player, not into a log.
            ULogFile.Shared.instance.Log(
                "Application.RequestAdvertisingIdentifierAsync -> known = '{0}', trackingEnabled = '{1}', errorMsg = '{2}'", id.Length > 0, isTrackingEnabled,
                error);
        });
    }

    /// <summary>A build for one channel signs in through that channel only.</summary>
    static IEnumerator SetupAllSDK()
    {
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_SetupAllSDK);
        // The define is tested first, so the channel's API is asked only in builds that have it.
        // Sign-in and social platform are switched together.
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_QUICK_SDK") && DistChannelSDKAPI.QuickAPI.ExclusiveLoginMode)
        {
            SocialPlatformsHelperAPI.SetCurrent(SocialPlatformType.Quick);
            AuthenticationHelperAPI.SetCurrent(AuthenticationType.Quick);
        }
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_TENJIN") && GetType_SDK_APIBridge() is { } bridge)
        {
            WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_SetupAllSDK_Tenjin);
            // Type and method are found by name at run time, so the compiler does not notice when
            // either is renamed.
            Utils.RflxStaticCall(bridge, "TenjinSDK_Connect");
        }
        yield return null;
    }

    /// <summary>Packages of channels that only some builds have are reached through the game's compiled layer.</summary>
    static Type? GetType_SDK_APIBridge() => Utils.FindTypeInAssembly("Morvek.SDK.SDK_APIBridge", EngineUtils.Assembly_Host);
}
