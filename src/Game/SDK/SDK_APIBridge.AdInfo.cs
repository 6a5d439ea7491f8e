/*
 * Turns the JSON that describes a video into a typed object. ParseFromJSON walks through the
 * members of the object, Read handles the few that need special care, and Set stores the plain
 * ones by reflection in the field of the same name.
 */
using System.Reflection;
using Engine;

namespace Morvek.SDK;

partial class SDK_APIBridge
{
    /// <summary>What a network tells of one of its videos, in its own names.</summary>
    public class AdInfo
    {
        /// <summary>
        /// The field names are the JSON keys, matched by case: renaming one compiles, but its value
        /// is then silently lost.
        /// </summary>
        public string? adNetworkId, adSourceId, adSourceName, adSourcePlacementId, adUnitId, bucketId, currencyName, ecpm, ecpmLevel, ecpmPrecision, ecpmcny,
            format, isoCode;
        public string? networkType, requestId, rewardName, sceneId, segmentId, tpAdUnitId;
        /// <summary>
        /// A number that is missing or of the wrong kind stays 0 and cannot be told from a real 0.
        /// </summary>
        public int adViewHeight, adViewWidth, amount, height, width, isNative, loadTime, placementAdType, rewardNumber, waterfallIndex;
        public bool isBiddingNetwork, isBottom;
        public ConfigBean? configBean;
        public JsonNode? config, rewardVerifyMap;

        public class ConfigBean
        {
            public string appId = "", placementId = "";
        }

        /// <summary>What does not fit its field is left out. Null for anything but an object.</summary>
        public static AdInfo? ParseFromJSON(JsonNode? json)
        {
            if (json is not { IsObject: true }) return null;
            var info = new AdInfo();
            for (int i = 0; i < json.Count; i++) info.Read(json.Names[i], json.Children[i]);
            return info;
        }

        void Read(string name, JsonNode value)
        {
            // Set knows only string, int and bool, so the nested members are assigned here.
            // "configString" holds JSON inside a text and fills config, which becomes null if that
            // text is not an object.
            if (name == "configBean" && value.IsObject)
                configBean = new ConfigBean { appId = value.Get("appId", ""), placementId = value.Get("placementId", "") };
            else if (name == "configString" && value.IsString)
                config = JsonNode.TryParse(value.Text!, out JsonNode? parsed, out _) && parsed.IsObject ? parsed : null;
            else if (name == nameof(rewardVerifyMap) && value.IsObject) rewardVerifyMap = value;
            else if (typeof(AdInfo).GetField(name, BindingFlags.Public | BindingFlags.Instance) is { } field) Set(field, value);
        }

        void Set(FieldInfo field, JsonNode value)
        {
            // Kinds are not converted: "amount": "5" is a string and leaves amount at 0, as
            // "isNative": true leaves isNative at 0.
            if (field.FieldType == typeof(string) && value.IsString) field.SetValue(this, value.Text);
            else if (field.FieldType == typeof(int) && value.Kind == JsonKind.Number) field.SetValue(this, (int)value.Integer);
            else if (field.FieldType == typeof(bool) && value.Kind == JsonKind.Bool) field.SetValue(this, value.Bool);
        }
    }
}
