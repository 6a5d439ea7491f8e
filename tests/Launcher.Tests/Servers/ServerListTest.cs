using System;
using System.Collections.Generic;
using System.Diagnostics;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using SystemInfoAPI = Morvek.Base.EngineAPIWrapperBase.SystemInfoAPI;

namespace Launcher.Tests.Servers;

/// <summary>A player's device with application 1.2.0, no list and no chosen server.</summary>
public abstract class ServerListTest : IDisposable
{
    protected readonly HeadlessHost _host = TestHost.Get();
    protected readonly List<string> _log = [];

    readonly Func<bool>? _isDevEnv = ApplicationWorkingEnvAPI.API_IsDevEnv;
    readonly Func<bool, ApplicationWorkingEnvAPI.IData?>? _environments = ApplicationWorkingEnvAPI.API_TryGetData;
    readonly Func<string?>? _deviceId = SystemInfoAPI.API_GetRuntimeDeviceUniqueIdentifier;

    protected ServerListTest()
    {
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        ApplicationWorkingEnvAPI.API_IsDevEnv = static () => false;
        SystemInfoAPI.API_GetRuntimeDeviceUniqueIdentifier = static () => "device-9";
        PatchSystem.overridedAppVersionProvider = static () => "1.2";
        LogFile.logHook += Note;
        Helper.data = null;
        LocalPrefs.DeleteAll();
        SecureStore.DeleteAll();
    }

    protected static ServerListDataHelper Helper => ServerListDataHelper.sharedInstance!;

    public virtual void Dispose()
    {
        LogFile.logHook -= Note;
        (ApplicationWorkingEnvAPI.API_IsDevEnv, ApplicationWorkingEnvAPI.API_TryGetData) = (_isDevEnv, _environments);
        SystemInfoAPI.API_GetRuntimeDeviceUniqueIdentifier = _deviceId;
        PatchSystem.overridedAppVersionProvider = null;
        Config.Unload(Config.Key_Builtin);
        Helper.data = null;
        LocalPrefs.DeleteAll();
        SecureStore.DeleteAll();
        GC.SuppressFinalize(this);
    }

    protected static ServerListDataHelper.Data Read(string json)
    {
        var list = new ServerListDataHelper.Data();
        ServerListReader.LoadFromText(list, json);
        return list;
    }

    protected void StepUntil(Func<bool> isReached)
    {
        var watch = Stopwatch.StartNew();
        while (!isReached())
        {
            Assert.True(watch.Elapsed.TotalSeconds < 20, "It takes too long.");
            _host.Step(0.001);
            System.Threading.Thread.Sleep(1);
        }
    }

    protected static void UseContentRoot(string root) => ApplicationWorkingEnvAPI.API_TryGetData = _ => new Environments(root);

    void Note(LogFile.EngineLogArgs args) => _log.Add(args.message ?? "");

    sealed record Environments(string Root) : ApplicationWorkingEnvAPI.IData
    {
        public string GetCDN() => Root;
    }
}
