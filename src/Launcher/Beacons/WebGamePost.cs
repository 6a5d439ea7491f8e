using System;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Localization;

namespace Morvek.Core;

/// <summary>One beacon: what the collector learns of the device, and how it is sent.</summary>
public partial struct WebGamePost
{
    public const string URLSuffix = "/gather/dot";
    public const string ResultOK = "ok";
    public const string PlayerPrefs_ActionKey = "^-^WebGameProgressor.LastAction";

    /// <summary>The developers' own collector; only their network reaches it.</summary>
    public static readonly string URLDefault = "https://collector.plume.test:8443" + URLSuffix, URLDefault2 = "http://collector.plume.test:8080" + URLSuffix;

    public static bool HttpsOnly;

    const int LongestSignedText = 2048;

    static bool _enabled = true;

    /// <summary>Kept for callers that switch it; beacons are sent all the same.</summary>
    public static bool enabled
    {
        get => true;
        set
        {
            _enabled = value;
            ULogFile.Shared.instance.Log("WebGamePost.enabled -> {0}", value);
        }
    }

    public string? DeviceId;
    public Language Language;
    public string? Version;
    public int AccountType;
    public string? SubChannelName;
    public string? DeviceModel;
    public int CPUCount, RAMSize, Rank;
    public string? DeviceModelId;

    /// <summary>Remembers the last step of the funnel that a collector has taken. Main thread only; elsewhere nothing happens.</summary>
    public static void RecordAction(bool record, HttpStatusCode code, int action)
    {
        if (action == 0 || code != HttpStatusCode.OK || !record || !Utils.CheckForMainThread() || Application.isEditor) return;
        LocalPrefs.SetInt(PlayerPrefs_ActionKey, action);
        LocalPrefs.Save();
    }

    /// <summary>Throws on a text of more than 2048 bytes.</summary>
    public static void _MD5String(ReadOnlySpan<char> text, ref StringBuilder md5Result)
    {
        Span<byte> digest = stackalloc byte[MD5.HashSizeInBytes], bytes = stackalloc byte[LongestSignedText];
        MD5.HashData(bytes[..Encoding.UTF8.GetBytes(text, bytes)], digest);
        md5Result.Append(Convert.ToHexStringLower(digest));
    }

    internal readonly byte[] MakeBody(int action)
    {
        JsonNode json = JsonNode.NewObject();
        json.Add("deviceId", DeviceId ?? "");
        json.Add("language", (int)Language);
        json.Add("version", Version ?? "");
        json.Add("accountType", AccountType);
        json.Add("subPlatformName", SubChannelName ?? "");
        json.Add("model", DeviceModel ?? "");
        json.Add("action", action);
        json.Add("desc", "");
        json.Add("cpu", CPUCount);
        json.Add("memory", RAMSize);
        json.Add("modelLevel", Rank);
        return Encoding.ASCII.GetBytes(Convert.ToBase64String(Encoding.UTF8.GetBytes(json.ToString())));
    }
}
