/*
 * Finds the OAuth client id that belongs to this application, first in the services JSON and then
 * in the configuration. ReadOAuthClientId loads the text, FindClient picks the entry, and
 * JSON_FindNode walks the nested nodes for it. Signing in stays with the base, which answers Fail.
 */
using System;
using System.Linq;
using Engine;
using Launcher;
using Morvek.Base;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;

namespace Morvek.Services.Authentication;

/// <summary>The package is not here; the client id for it is read as it wants it.</summary>
public sealed class GoogleProvider() : SignInProvider(AuthenticationType.Google, "@Google")
{
    const string ServicesFile = "google-services-desktop.json";

    /// <summary>The client id in the setting "google_web_client_id".</summary>
    static string WebClientId => Config.global.Get("google_web_client_id", "");

    public override bool IsReady() => false;

    /// <summary>The id of this application's client of the given type.</summary>
    public static string ReadOAuthClientId(int clientType)
    {
        // A file that cannot be loaded or parsed is logged and ends in the same fallback as a
        // search without a match.
        try
        {
            if (FindClient(StreamingAssetsLoader.LoadText(ServicesFile), BuildbotInfo.sharedInstance!.applicationIdentifier, clientType) is { } id) return id;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
        }
        ULogFile.Shared.instance.Log("Google.ReadOAuthClientId( client_type: {0} ) failed, fallback to: '{1}'", clientType, WebClientId);
        return WebClientId;
    }

    internal static string? FindClient(string services, string application, int clientType)
    {
        if (application.Length == 0 || JsonNode.Parse(services)?["client"] is not { IsArray: true } clients) return null;
        foreach (JsonNode client in clients.Children)
        {
            JsonNode? name = JSON_FindNode(client, [("client_info", 0), ("android_client_info", 0), ("package_name", 0)]);
            // Package names match without regard to case. A matching client that has no
            // oauth_client array is passed over, and the search goes on.
            if (!application.Equals(name?.Text, StringComparison.OrdinalIgnoreCase) || client["oauth_client"] is not { IsArray: true } ids) continue;
            JsonNode? found = ids.Children.ToArray().FirstOrDefault(id => id.Get("client_type", -1) == clientType && id.Get("client_id", "").Length > 0);
            // The first client that gets here decides: without a fitting id the result is null,
            // and later clients are not looked at.
            return found?.Get("client_id", "");
        }
        return null;
    }

    /// <summary>Follows names through objects, and places through arrays where the name is empty.</summary>
    public static JsonNode? JSON_FindNode(JsonNode? node, (string key, int index)[]? path)
    {
        foreach ((string key, int index) in path ?? [])
        {
            // A name on an array, or an empty name on an object, gives null, which then stays null
            // to the end. The path ("a", 0), ("", 2) reads node["a"][2].
            node = (node, key) switch
            {
                ({ IsObject: true }, { Length: > 0 }) => node[key],
                ({ IsArray: true }, "" or null) => node[index],
                _ => null,
            };
        }
        return node;
    }
}
