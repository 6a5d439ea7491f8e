using System.Collections.Generic;
using Assets.Plugins.Launcher;
using Morvek.Base;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

/// <summary>Holds the current game-server list. It has none until somebody hands it a text or downloads one.</summary>
public sealed partial class ServerListDataHelper : BehaviourSingleton<ServerListDataHelper>, IServerListDataHelper
{
    public const string GlobalFieldPrefix = ApplicationWorkingEnv.KeyPrefix_PackageGroup;
    public const string FileName = ServerListDataHelperAPI.FileName;

    public static readonly string Default_CdnRoot = ServerListDataHelperAPI.Default_CdnRoot;

    Data? m_data;
    List<long>? m_pingTasks;

    public Data? data
    {
        get => m_data;
        set
        {
            if (value == m_data) return;
            m_data = value;
            m_pingTasks?.Clear();
        }
    }

    IData? IServerListDataHelper.data
    {
        get => m_data;
        set => data = value as Data;
    }

    /// <summary>Whether there is a current list with servers.</summary>
    public static bool isReady => Current is { Count: > 0 };

    /// <summary>The current list, without making the singleton.</summary>
    static Data? Current => valid ? sharedInstance!.m_data : null;

    protected override void OnInitialize() { }
}
