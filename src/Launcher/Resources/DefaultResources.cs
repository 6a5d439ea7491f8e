using Morvek.Base;

namespace Launcher;

/// <summary>The bundles that the launcher itself needs.</summary>
public sealed class DefaultResources : BehaviourSingleton<DefaultResources>
{
    public enum Status { None = 0, Downloading = 1, Loaded = 10000, Failed = 10001, Unloaded = 10002 }

    public Status m_status = Status.Loaded;

    public static void ExportAPIs() => IDefaultResources.Static.API_get_valid = static () => valid;

    public static bool ClearCache() => false;
}
