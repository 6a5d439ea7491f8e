using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using GOActions;
using Launcher.Tests.Servers;
using Morvek.Base;
using Method = GOActions.GOA_PostWebRequest.Method;

namespace Launcher.Tests.Web;

public sealed class PostWebRequestTests : ServerListTest
{
    readonly ListServer _server = new();
    readonly bool _isConsoleLogOn = UDebug.enabled;

    public override void Dispose()
    {
        UDebug.enabled = _isConsoleLogOn;
        _server.Dispose();
        base.Dispose();
    }

    [Theory]
    [InlineData(Method.Get, false, "GET /f?a=1&b=%C3%BC%26&a=")]
    [InlineData(Method.Get, true, """GET /f application/json {"a":"","":"x","b":"ü&"}""")]
    [InlineData(Method.Post, false, "POST /f application/x-www-form-urlencoded a=&b=%C3%BC%26")]
    [InlineData(Method.Post, true, """POST /f application/json {"a":"","b":"ü&"}""")]
    [InlineData(Method.Head, true, "HEAD /f")]
    [InlineData(Method.Put, false, null)]
    public void A_copy_of_a_component_sends_the_fields_that_were_set_in_the_editor(Method method, bool toJson, string? expected)
    {
        var template = new GameObject("request");
        var settings = template.AddComponent<GOA_PostWebRequest>()!;
        (settings.url, settings.method, settings.toJson) = (_server.Url + "/f", method, toJson);
        settings.formFields = [new("a", "1"), new("", "x"), new("b", "ü&"), new("a", null!)];
        GameObject copy = EngineObject.Instantiate(template);
        // The request goes its way, whatever becomes of its component.
        for (int i = 0; i < 2; i++) copy.GetComponent<GOA_PostWebRequest>()!.Fire();
        EngineObject.DestroyImmediate(copy);
        string[] sent = expected == null ? [] : [expected, expected];
        StepUntil(() => _server.Requests.Count >= sent.Length);
        Assert.Equal(sent, _server.Requests);
        EngineObject.DestroyImmediate(template);
    }

    [Theory]
    [InlineData("file:///etc/hostname")]
    [InlineData("jar:file:///game.zip!/a.txt")]
    [InlineData("")]
    public void A_component_asks_web_servers_only(string url)
    {
        var asking = new GameObject("request").AddComponent<GOA_PostWebRequest>()!;
        asking.url = url;
        asking.Fire();
        Assert.Single(_log, static line => line.Contains("'request' asks nobody"));
        EngineObject.DestroyImmediate(asking.gameObject);
    }

    [Fact]
    public void Every_watched_request_ends_with_one_call_and_a_failure_with_one_entry()
    {
        UDebug.enabled = false;
        _server.Texts["/ok"] = "fine";
        var ends = new List<string>();
        WebRequest Send(string path, bool ignoreError = false)
        {
            WebRequest request = WebRequest.Get(_server.Url + path);
            GOA_PostWebRequest.SendWebRequest(request, operation =>
                ends.Add($"{path} {operation?.request.downloadHandler!.text}"), disposeRequest: true, ignoreError: ignoreError);
            return request;
        }

        WebRequest[] requests = [Send("/ok"), Send("/none"), Send("/unimportant", true), Send("/dropped")];
        requests[^1].Dispose();
        StepUntil(() => ends.Count == 4);
        _host.Step(0.01);
        Assert.Equal(["/dropped ", "/none not here", "/ok fine", "/unimportant not here"], ends.Order(StringComparer.Ordinal));
        Assert.All(requests, static request => Assert.True(request.isDisposed));
        // Requests of earlier tests may end meanwhile.
        string[] results = [.. _log.Where(line => line.Contains(_server.Url) && line.Contains("-> result"))];
        Assert.Equal(2, results.Length);
        Assert.All(results, static line => Assert.Contains("error = 'HTTP/1.1 404 Not Found'", line));
        Assert.Null(GOA_PostWebRequest.WebPost("", null, _ => ends.Add("never")));
    }

    [Theory]
    [InlineData("/a.json?timestamp=123", 5, true, "xxxxx")]
    [InlineData("/a.JSON", 2 << 20, true, "...")]
    [InlineData("/a.png", 5, true, "?")]
    [InlineData("/a.json", 5, false, "***")]
    [InlineData("/a.json", 0, true, "")]
    [InlineData("/missing.json", -1, true, "")]
    public void A_log_shows_only_small_texts_of_what_was_answered(string path, int length, bool isConsoleLogOn, string expected)
    {
        if (length >= 0) _server.Texts[path] = new string('x', length);
        UDebug.enabled = isConsoleLogOn;
        using WebRequest request = WebRequest.Get(_server.Url + path);
        request.Send();
        StepUntil(() => request.isDone);
        Assert.Equal(expected, GOA_PostWebRequest.TryGetSummaryTextFromWebRequestContent(request));
        Assert.Equal(length >= 0, GOA_PostWebRequest.GetHeadersAsJSONStringFromWebRequest(request) != "{}");
    }

    [Fact]
    public void Progress_is_logged_when_it_is_due_and_has_changed()
    {
        using WebRequest request = WebRequest.Get(_server.Url + "/slow");
        float last = -1;
        GOA_PostWebRequest.DumpProgress(request, 0, ref last);
        GOA_PostWebRequest.DumpProgress(request, -1, ref last);
        GOA_PostWebRequest.DumpProgress(request, -1, ref last);
        Assert.Single(_log, static line => line.EndsWith("timeout: 0, progress: 0%, size: 0 B, elapsed = -1/ms"));
    }
}
