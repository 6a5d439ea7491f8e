/*
 * Describes the launcher's bundle service and gives access to it through the nested Static class.
 * The first use of a member of Static runs its constructor, which binds the delegates to
 * "Launcher.DefaultResources"; its properties then ask those delegates on each read. Without them
 * there is no instance and valid is false.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Launcher;

/// <summary>The launcher's default bundles, as the layers below and the game see them.</summary>
public interface IDefaultResources
{
    BundleInfoList? bundleInfoList { get; }
    void UnloadAll();
    bool IsExpasionPackageDownloading();
    Dictionary<string, AssetBundleHolder>? preloaders { get; }

    /// <summary>One bundle that is loaded or on its way. The service owns it.</summary>
    public sealed class AssetBundleHolder
    {
        public string _pathOrUrl = "";
        public AssetBundle? _ab;
        public int _ref;
        public int _weakref;
        public WebRequest? _request;
        public WebRequestOperation? _asyncOp;
    }

    public static class Static
    {
        public static Func<bool>? API_get_valid;
        public static Func<IDefaultResources?>? API_get_sharedInstance;
        public static Func<string?>? API_GetRemoteVersioningURL;

        static Static() => Utils.PCall(ExportAPIs);

        /// <summary>
        /// If this is the first member used, the binding runs twice: once from the static
        /// constructor and once from the call itself.
        /// </summary>
        public static void ExportAPIs() => Facade.Bind(typeof(IDefaultResources), "Launcher.DefaultResources", AssemblyID.Assembly_Host_firstpass);

        public static bool valid => API_get_valid?.Invoke() ?? false;
        public static IDefaultResources? sharedInstance => API_get_sharedInstance?.Invoke();
        public static string GetRemoteVersioningURL() => API_GetRemoteVersioningURL?.Invoke() ?? "";
    }
}
