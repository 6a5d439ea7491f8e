using System;
using System.Collections;
using System.Collections.Generic;
using System.Linq;
using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using Morvek.Services.Authentication;
using Morvek.SocialPlatforms;
using PlumeGame;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Launcher;

public partial class BehaviourEntry
{
    const int QuitLimitMS = 5000;

    /// <summary>All handlers are asked, and each must agree to a quit. One that fails does not.</summary>
    public static Func<bool>? onQuit;

    /// <summary>All have agreed; the end is near.</summary>
    public static bool isQuitting { get; private set; }

    /// <summary>Ends the game, unless a handler objects. Should the engine not get there in time, the process is ended.</summary>
    public static void Quit()
    {
        if (isQuitting) return;
        LocalPrefs.Save();
        bool isAgreed = true;
        foreach (Func<bool> handler in Delegate.EnumerateInvocationList(onQuit)) isAgreed &= Utils.PRCall(handler, false);
        if (!isAgreed) return;
        isQuitting = true;
        bool isKillWanted = Config.global.Get("exit_via_kill_proccess", false);
        ULogFile.Shared.instance.Log("Exit Application: kill = {0}", isKillWanted ? "true" : "false");
        new Thread(() =>
        {
            // The quit handlers, the saves and the log come first, also when the process is to be killed.
            Thread.Sleep(QuitLimitMS);
            if (isKillWanted) Application.Kill();
            Utils.PCall(Application.ForceCrash, CrashKind.Abort);
            Application.Exit();
        }) { Name = "QuitWatchdog", IsBackground = true }.Start();
        Application.Quit();
    }

    /// <summary>Each step runs, whatever becomes of the ones before it.</summary>
    void OnApplicationQuit()
    {
        using BehaviourCallTypeGuard kind = GlobalStatus.EnterBehaviourCallScope(BehaviourCallType.ApplicationQuit);
        GlobalStatus.appQuited = true;
        CollectGarbage();
        Utils.PCall(() => m_main?.OnApplicationQuit());
        CollectGarbage();
        Utils.PCall(MainDispatcher.Destroy);
        Utils.PCall(BehaviourSingletonSaver.DeleteAll);
        Utils.PCall(DetachRootChildren);
    }

    /// <summary>Finalisers hand what they hold to the main thread; they must run while there is somebody to take it.</summary>
    static void CollectGarbage()
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
    }

    static void DetachRootChildren()
    {
        Transform? root = Root.root;
        while (root != null && root.childCount > 0)
        {
            Transform child = root.GetChild(0);
            UDebug.Print($"Detach Root's child: {child.name}");
            child.SetParent(null, false);
        }
    }

    /// <summary>A build for one channel signs in through that channel only.</summary>
    static IEnumerator SetupAllSDK()
    {
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_SetupAllSDK);
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_QUICK_SDK") && DistChannelSDKAPI.QuickAPI.ExclusiveLoginMode)
        {
            SocialPlatformsHelperAPI.SetCurrent(SocialPlatformType.Quick);
            AuthenticationHelperAPI.SetCurrent(AuthenticationType.Quick);
        }
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_TENJIN") && GetType_SDK_APIBridge() is { } bridge)
        {
            WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_SetupAllSDK_Tenjin);
            Utils.RflxStaticCall(bridge, "TenjinSDK_Connect");
        }
        yield return null;
    }

    /// <summary>Packages of channels that only some builds have are reached through the game's compiled layer.</summary>
    static Type? GetType_SDK_APIBridge() => Utils.FindTypeInAssembly("Morvek.SDK.SDK_APIBridge", EngineUtils.Assembly_Host);

    /// <summary>Asks for what the player has not allowed yet, and waits one frame for the answer. Without them the game ends.</summary>
    IEnumerator AskForPermissions()
    {
        string[] missing = [.. m_androidPermissions.Where(static permission => !Permissions.HasPermission(permission))];
        foreach (string held in m_androidPermissions.Except(missing)) ULogFile.Shared.instance.Log("[BehaviourEntry] user permission authorized: '{0}'", held);
        if (missing.Length == 0) yield break;
        var answered = new HashSet<string>();
        int denied = 0;
        void Grant(string permission)
        {
            if (answered.Add(permission)) ULogFile.Shared.instance.Log("[BehaviourEntry] user permission granted: '{0}'", permission);
        }
        void Deny(string permission)
        {
            if (!answered.Add(permission)) return;
            denied++;
            ULogFile.Shared.instance.Log("[BehaviourEntry] user permission denied: '{0}'", permission);
        }
        Permissions.Request(missing, Grant, Deny, Deny);
        if (answered.Count < missing.Length) yield return s_endOfFrame;
        if (denied == 0) yield break;
        ULogFile.Shared.instance.Log("[BehaviourEntry] Application will exit dut to the user has denied the necessary permissions.");
        yield return new WaitForSeconds(2);
        Application.Quit();
    }

    /// <summary>Makes a camera that paints the screen black until another one clears it. Null when there is one already.</summary>
    public static Camera? CheckCamera(GameObject owner)
    {
        if (HasBGCamera(null) != null) return null;
        ULogFile.Shared.instance.Log("There is no BGClear camera in scene, create temporary.");
        Component[] before = owner.GetComponents<Component>();
        Camera camera = owner.AddComponent<Camera>()!;
        (camera.clearFlags, camera.backgroundColor, camera.depth) = (CameraClearFlags.SolidColor, Color.black, -100);
        (camera.allowMSAA, camera.allowHDR) = (false, false);
        BehaviourEntry? entry = owner.GetComponent<BehaviourEntry>();
        if (entry != null) entry.StartRoutine(CheckBGCamera([.. owner.GetComponents<Component>().Except(before)], camera));
        return camera;
    }

    static Camera? HasBGCamera(Camera? except)
    {
        using GlobalBuffer<Camera> cameras = GlobalBuffer<Camera>.Get();
        CameraTracker.GetAllCameras(cameras);
        Camera? lowest = null;
        foreach (Camera camera in cameras)
        {
            if (camera == except || camera.clearFlags is not (CameraClearFlags.Skybox or CameraClearFlags.SolidColor)) continue;
            if (lowest == null || camera.depth < lowest.depth) lowest = camera;
        }
        return lowest;
    }

    /// <summary>Removes the camera, with what came with it, in the frame in which another one clears the screen.</summary>
    static IEnumerator CheckBGCamera(Component[] added, Camera temporary)
    {
        yield return s_endOfFrame;
        Camera? found;
        while ((found = HasBGCamera(temporary)) == null) yield return s_endOfFrame;
        // Nothing may need a camera that is gone.
        foreach (Component component in added.OrderBy(static component => component is Camera)) Destroy(component);
        ULogFile.Shared.instance.Log("BGCamera found: '{0}', Delete temporary BGClear camera.", EngineUtils.GetHierarchyPath(found.transform));
    }
}
