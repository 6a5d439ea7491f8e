/*
 * Builds the bodies of POST requests and hands the requests on to SendWebRequest. WebPost leaves a
 * form to the engine, while a JSON body is gathered field by field through _SetJSONField into a
 * pooled node. The SetupJSONData overloads for nodes and lists end in the one for text, where the
 * upload handler is set. A node is released only after its text has become bytes.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core.Net;

namespace GOActions;

public sealed partial class GOA_PostWebRequest
{
    /// <summary>Sends fields as a form or as a JSON object; null without an address.</summary>
    public static WebRequestOperation? WebPost(
        string? url, Dictionary<string, string>? formFields, Action<WebRequestOperation?>? callback, bool toJson = false, bool withLog = false)
    {
        if (string.IsNullOrEmpty(url)) return null;
        bool hasFields = formFields is { Count: > 0 };
        // For JSON the request starts with no upload handler and SetupJSONData sets one below;
        // without fields it goes out with no body.
        WebRequest request = hasFields && !toJson ? WebRequest.Post(url, formFields!) : WebRequest.Post(url, (UploadHandler?)null);
        request.sizeLimit = SimpleDownloader.LargestFile;
        if (hasFields && toJson)
        {
            using JsonNode.PoolScope pool = JsonNode.UsePool();
            JsonNode json = JsonNode.NewObject();
            foreach ((string name, string value) in formFields!) _SetJSONField(json, name, value);
            SetupJSONData(request, json);
            json.Release();
        }
        // With neither callback nor log the request is not watched, so disposeRequest has no
        // effect and the caller must dispose it.
        return SendWebRequest(request, callback, withLog, disposeRequest: true);
    }

    /// <summary>The length of the body in bytes; 0 for an empty text, which changes nothing.</summary>
    public static int SetupJSONData(WebRequest webRequest, string? jsonContent)
    {
        if (string.IsNullOrEmpty(jsonContent)) return 0;
        byte[] body = Encoding.UTF8.GetBytes(jsonContent);
        webRequest.uploadHandler = new UploadHandler(body, "application/json");
        // Counts bytes, not characters: "é" alone gives 2.
        return body.Length;
    }

    public static int SetupJSONData(WebRequest webRequest, JsonNode? jsonObject) => jsonObject is { Count: > 0 } ? SetupJSONData(webRequest, jsonObject.ToString()) : 0;

    public static int SetupJSONData(WebRequest webRequest, List<KeyValue<string, string>>? jsonObjectFields)
    {
        if (jsonObjectFields is not { Count: > 0 }) return 0;
        using JsonNode.PoolScope pool = JsonNode.UsePool();
        JsonNode json = JsonNode.NewObject();
        foreach (KeyValue<string, string> field in jsonObjectFields) _SetJSONField(json, field.Key ?? "", field.Value);
        int length = SetupJSONData(webRequest, json);
        json.Release();
        return length;
    }

    /// <summary>Gives a text that reads as a boolean or a number that kind; one that begins with a quote stays as it is.</summary>
    public static void _SetJSONField(JsonNode json, string name, string? value)
    {
        // The order decides the kind: "12" becomes an integer before the double is tried, "1.5"
        // and "1e3" fail as integers and become doubles, and "NaN" parses but is not finite, so it
        // stays a text. Null becomes an empty text.
        if (string.IsNullOrEmpty(value) || value[0] == '"') json[name] = value ?? "";
        else if (bool.TryParse(value, out bool flag)) json[name] = flag;
        else if (long.TryParse(value, NumberStyles.Integer, CultureInfo.InvariantCulture, out long integer)) json[name] = integer;
        else if (double.TryParse(value, CultureInfo.InvariantCulture, out double number) && double.IsFinite(number)) json[name] = number;
        else json[name] = value;
    }
}
