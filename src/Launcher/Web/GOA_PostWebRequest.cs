using System;
using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;

namespace GOActions;

/// <summary>
/// Sends one request each time it is fired. Its static side sends and watches the requests of the whole program: the callback, the log and
/// the end of a request come in the late update after the answer.
/// </summary>
public sealed partial class GOA_PostWebRequest : Behaviour
{
    public enum Method { Get = 0, Post = 1, Put = 2, Head = 3 }

    public string url = "";
    public Method method;
    /// <summary>Sends the fields as a JSON object, not as a query or a form.</summary>
    public bool toJson;
    public List<KeyValue<string, string>>? formFields;

    /// <summary>What was fired last. The watching may have ended it already.</summary>
    WebRequest? m_request;

    /// <summary>Breaks off what was fired before. A PUT sends nothing.</summary>
    public void Fire()
    {
        DropRequest();
        m_request = method switch
        {
            Method.Get => FireGet(),
            Method.Post => FirePost(),
            Method.Head => SendWebRequest(WebRequest.Head(url), null, UDebug.enabled, disposeRequest: true)?.request,
            _ => null,
        };
    }

    void OnDestroy() => DropRequest();

    void DropRequest()
    {
        m_request?.Dispose();
        m_request = null;
    }

    WebRequest? FireGet()
    {
        string query = toJson ? "" : MakeQuery();
        WebRequest request = WebRequest.Get(query.Length > 0 ? $"{url}?{query}" : url);
        if (toJson) SetupJSONData(request, formFields);
        return SendWebRequest(request, null, UDebug.enabled, disposeRequest: true)?.request;
    }

    string MakeQuery()
    {
        if (formFields is not { Count: > 0 }) return "";
        StringBuilder? query = StringBuilderPool.Alloc();
        try
        {
            foreach (KeyValue<string, string> field in formFields)
            {
                if (string.IsNullOrEmpty(field.Key)) continue;
                query.Append(query.Length > 0 ? "&" : "").Append(Uri.EscapeDataString(field.Key)).Append('=').Append(Uri.EscapeDataString(field.Value ?? ""));
            }
            return query.ToString();
        }
        finally
        {
            StringBuilderPool.Free(ref query);
        }
    }

    WebRequest? FirePost()
    {
        using var fields = GlobalDictionary<string, string>.Get();
        foreach (KeyValue<string, string> field in formFields ?? [])
        {
            if (!string.IsNullOrEmpty(field.Key)) fields[field.Key] = field.Value ?? "";
        }
        return WebPost(url, fields, ForgetRequest, toJson, UDebug.enabled)?.request;
    }

    void ForgetRequest(WebRequestOperation? operation)
    {
        if (operation != null && operation.request == m_request) m_request = null;
    }
}
