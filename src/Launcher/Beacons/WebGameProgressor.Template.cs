/*
 * Builds a beacon as indented JSON from the device fields that Setup and SetDeviceId fill, without
 * sending it. The signature is the lowercase hex MD5 of DeviceModelId, action, time and mix,
 * joined in that order without separators. An exception on the way is logged and yields an empty
 * string.
 */
using System;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

public static partial class WebGameProgressor
{
    /// <summary>Signs templates; the collector knows the same text. Read from the built-in settings.</summary>
    static string DefaultMix => ApplicationStreamingAssetsLoader.Config.builtin.Get("beacon_mix", "");

    /// <summary>A signed beacon for callers that post it themselves; empty when it cannot be made.</summary>
    public static string GetTemplateJSON(int action)
    {
        try
        {
            // Counts 100 ns steps since 1601 in UTC. Read once, because the signed time and the
            // one in the JSON must be equal.
            long time = DateTime.Now.ToFileTime();
            string mix = DefaultMix;
            var sign = new StringBuilder();
            WebGamePost._MD5String($"{DeviceModelId}{action}{time}{mix}", ref sign);
            JsonNode meta = JsonNode.NewObject();
            // Locked because worker threads reorder the list; the first entry is the collector
            // asked first.
            lock (_URLs) meta.Add("url", _URLs.Count > 0 ? _URLs[0] : "");
            meta.Add("mix", mix);
            JsonNode json = JsonNode.NewObject();
            json.Add("__meta", meta);
            json.Add("sign", sign.ToString());
            json.Add("features", DeviceFeatures);
            json.Add("time", time);
            json.Add("deviceId", DeviceId);
            json.Add("version", Version);
            json.Add("accountType", AccountType);
            json.Add("subPlatformName", SubChannelName);
            json.Add("model", DeviceModel);
            json.Add("action", action);
            json.Add("desc", "");
            json.Add("cpu", CPUCount);
            json.Add("memory", RAMSize);
            json.Add("modelLevel", Rank);
            return json.ToString(pretty: true);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return "";
        }
    }
}
