/*
 * Reports the default resources as loaded from the start; ClearCache returns false, so OldCaches
 * skips the extra frame after it.
 */
using Engine; using Morvek.Base; using Morvek.Core;
namespace Launcher;
public sealed class DefaultResources : BehaviourSingleton<DefaultResources> {
 public enum Status { None = 0, Downloading = 1, Loaded = 10000, Failed = 10001, Unloaded = 10002 }
 public Status m_status = Status.Loaded; 
 public static bool ClearCache() => false;
 public static void ExportAPIs() { IDefaultResources.Static.API_get_valid = () => valid; }
}
