using System;
using System.Collections.Generic;
using System.Linq;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using Launcher.Tests.Servers;
using Morvek.Base;
using Morvek.Core;
using PlumeGame;
using Answer = (System.Net.HttpStatusCode Code, string Text);

namespace Launcher.Tests.Beacons;

public sealed class BeaconTests : ServerListTest
{
    const string Path = "/gather/dot";

    readonly ListServer _server = new();
    readonly List<Answer> _answers = [];

    string Url => _server.Url + Path;

    public override void Dispose()
    {
        _server.Dispose();
        base.Dispose();
    }

    [Fact]
    public void The_body_holds_the_device_in_a_fixed_order()
    {
        Assert.Equal(192, new WebGamePost().MakeBody(0).Length);
        byte[] body = new WebGamePost
        {
            DeviceId = "d", DeviceModel = "a\"b", Language = (Morvek.Localization.Language)2, Version = "1.2.0", CPUCount = 8, RAMSize = -1,
        }.MakeBody(30100);
        Assert.Equal(
            """{"deviceId":"d","language":2,"version":"1.2.0","accountType":0""" +
            ""","subPlatformName":"","model":"a\"b","action":30100,"desc":"","cpu":8,"memory":-1,"modelLevel":0}""",
            Encoding.UTF8.GetString(Convert.FromBase64String(Encoding.ASCII.GetString(body))));
    }

    [Fact]
    public void A_step_is_sent_until_a_collector_has_taken_it_or_a_later_one()
    {
        WebGameProgressor.RPost(30400, 0, Url, true, true, null, Note);
        StepUntil(() => _answers.Count == 1);
        _server.Texts[Path] = "ok";
        Assert.Equal(HttpStatusCode.Processing, WebGameProgressor.RPost(30400, 0, Url, true, true, null, Note).Item1);
        StepUntil(() => _answers.Count == 2);
        Assert.Equal([(HttpStatusCode.NotFound, ""), (HttpStatusCode.OK, "ok")], _answers);

        Answer[] later = [.. new[] { 30400, 30300, 0, 30500 }.Select(action => WebGameProgressor.RPost(action, 5, Url, true, false, null, null))];
        Assert.Equal(["", "", "ok", "ok"], later.Select(static answer => answer.Text));
        Assert.Equal(30500, LocalPrefs.GetInt(WebGameProgressor.PlayerPrefs_ActionKey));
        Assert.Equal(4, _server.Requests.Count);
    }

    [Fact]
    public void A_late_answer_does_not_bring_a_taken_step_back()
    {
        var isFirstAwaited = new TaskCompletionSource();
        int requests = 0;
        using var collector = new LocalServer(async context =>
        {
            if (Interlocked.Increment(ref requests) == 1) await isFirstAwaited.Task;
            context.Response.Close();
        });
        WebGameProgressor.RPost(30400, 0, collector.Url, true, true, null, Note);
        StepUntil(() => Volatile.Read(ref requests) == 1);
        WebGameProgressor.RPost(30500, 0, collector.Url, true, true, null, Note);
        StepUntil(() => _answers.Count == 1);
        isFirstAwaited.SetResult();
        StepUntil(() => _answers.Count == 2);
        Assert.Equal(30500, LocalPrefs.GetInt(WebGameProgressor.PlayerPrefs_ActionKey));
    }

    [Fact]
    public void The_collector_that_answered_is_asked_first_next_time()
    {
        const string nowhere = "http://127.0.0.1:1/";
        _server.Texts[Path] = "ok";
        WebGameProgressor._URLs.Clear();
        WebGameProgressor._URLs.AddRange([nowhere, _server.Url + "/refused", Url]);
        Assert.Equal((HttpStatusCode.OK, "ok"), WebGameProgressor.RPost(30100, 5, null, false, false, null, null));
        Assert.Equal([Url, _server.Url + "/refused", nowhere], WebGameProgressor._URLs);
        WebGameProgressor.Reload();
    }

    [Fact]
    public void A_beacon_that_cannot_be_sent_answers_nothing()
    {
        string? nowhere = Url;
        _server.Dispose();
        Assert.Equal(default, new WebGamePost().Post(ref nowhere, 0, false, 2, false, null, Note).Item1);
        Assert.Contains(_log, line => line.Contains($"[WebGamePost] Exception when post to URL: '{nowhere}'"));
        Assert.Empty(_answers);
    }

    [Fact]
    public void A_template_is_signed_for_whoever_posts_it()
    {
        JsonNode template = JsonNode.Parse(WebGameProgressor.GetTemplateJSON((int)GAPoints.Event.LoginFlow_Start))!;
        string text = $"{WebGameProgressor.DeviceModelId}30100{template.Get("time", 0L)}{template["__meta"]!.Get("mix", "")}";
        Assert.Equal(Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text))), template.Get("sign", ""));
        var digest = new StringBuilder();
        Assert.Throws<ArgumentException>(() => WebGamePost._MD5String(new string('a', 3000), ref digest));
    }

    void Note(object? context, (HttpStatusCode, string) answer) => _answers.Add(answer);
}
