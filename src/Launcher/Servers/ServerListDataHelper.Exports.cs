/*
 * Fills a Dataset with delegates to the list operations, keyed by the names of the matching API_
 * members, so that the facade can reach them through the Dataset. Taking the keys with nameof
 * makes a renamed member show up at compile time.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;
using static Launcher.ServerListDataHelperAPI;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;

namespace Launcher;

public partial class ServerListDataHelper
{
    static Func<bool>? s_valid, s_isReady;
    static Func<IServerListDataHelper?>? s_sharedInstance;

    /// <summary>Hands the operations to <see cref="ServerListDataHelperAPI"/>, which finds this method by name.</summary>
    public static void ExportAPIs(Dataset? exports)
    {
        if (exports == null) return;
        // The lambdas read the properties at the time of the call, not of the export, and the
        // static fields let repeated exports reuse the same delegates.
        exports.Set(nameof(API_valid), s_valid ??= static () => valid);
        exports.Set(nameof(API_sharedInstance), s_sharedInstance ??= static () => sharedInstance);
        exports.Set(nameof(API_isReady), s_isReady ??= static () => isReady);
        // Default arguments are lost in a Func, so whoever calls through the delegate passes the
        // retry count too.
        exports.Set<Func<string?, int, Dataset.Value>>(nameof(API_DownloadServerList), DownloadServerList);
        exports.Set<Func<string?, string?, Dictionary<string, string>?, Action<IData?>?, Dataset.Value?>>(nameof(API_QueryServerList), QueryServerList);
        exports.Set<Func<IServerInfo?, VersionStatus, List<KeyValue<string, string>>?, bool>>(nameof(API_IsVisible), IsVisible);
        exports.Set<Func<IData?, VersionStatus, List<IServerInfo>?>>(nameof(API_GetVisibleServers), GetVisibleServers);
        exports.Set<Func<bool?, bool>>(nameof(API_HasVisibleServersToManualSelect), ServerVisibility.HasVisibleServersToManualSelect);
        exports.Set<Func<string?>>(nameof(API_GetServerListURL), GetServerListURL);
        exports.Set<Action<string?, AssetLocation?>>(nameof(API_SetDataFromJSON), SetDataFromJSON);
    }
}
