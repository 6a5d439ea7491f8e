using System;
using System.Collections.Generic;
using System.Globalization;
using DistChannelSDK.Netease.Yidun;
using Engine;
using Game;
using Morvek.Base;
using Morvek.SDK;

namespace PlumeGame;

/// <summary>
/// Asks whether others may read what a player has written: the list of words on the device, the app in which the game runs, and the service that the
/// settings name.
/// </summary>
sealed class TextQuestion : IDisposable
{
    internal enum Verdict { None, Passes, Refused, NoAnswer }

    const int TimeoutInSec = 8, Answered = 200;

    readonly WebRequest? _request;
    readonly float _end = Time.realtimeSinceStartup + TimeoutInSec;
    /// <summary>Null until the app has answered.</summary>
    bool? _passesApp;

    internal TextQuestion(string text)
    {
        if (WordFilter.ContainsMaskedWords(text)) return;
        string player = GameSetting.Player.ToString(CultureInfo.InvariantCulture);
        SharedInterfacesAPI.CheckTextAsync(text, passes => _passesApp = passes, player, "", SharedInterfacesAPI.TextSource.Other);
        JsonNode? service = ApplicationStreamingAssetsLoader.Config.builtin["text_check"];
        string Setting(string name) => service?.Get(name, "") ?? "";
        var question = new Dictionary<string, string>
        {
            ["secretId"] = Setting("secretId"),
            ["businessId"] = Setting("businessId"),
            ["timestamp"] = TextCheck.GetTimestamp().ToString(CultureInfo.InvariantCulture),
            ["nonce"] = Engine.Random.Range(0, int.MaxValue).ToString(CultureInfo.InvariantCulture),
            ["version"] = "v5",
            ["dataId"] = Guid.NewGuid().ToString("n"),
            ["content"] = text,
        };
        question["signature"] = TextCheck.GenSignature(Setting("secretKey"), question);
        _request = WebRequest.Post(Setting("url"), question);
        _request.timeout = TimeoutInSec;
        _request.Send();
    }

    /// <summary><see cref="Verdict.None"/> as long as an answer is missing.</summary>
    internal Verdict Answer => _request == null || _passesApp == false ? Verdict.Refused
        : _request.isDone && _passesApp != null ? Read(_request)
        : Time.realtimeSinceStartup < _end ? Verdict.None : Verdict.NoAnswer;

    public void Dispose() => _request?.Dispose();

    /// <summary>A text that somebody would have to look at first is not shown either.</summary>
    static Verdict Read(WebRequest request)
    {
        JsonNode? answer = request.result == WebRequestResult.Success ? JsonNode.Parse(((BufferDownloadHandler)request.downloadHandler!).text) : null;
        if (answer?.Get("code", 0) == Answered && answer["result"]?["antispam"] is { } antispam)
            return antispam.Get("action", (int)TextCheck.AntiSpam.Action.Delete) == (int)TextCheck.AntiSpam.Action.Pass ? Verdict.Passes : Verdict.Refused;
        ULogFile.Shared.instance.LogWarning("The text check gives no answer: {0}", answer?.Get("msg", "") ?? request.error ?? $"{request.result}");
        return Verdict.NoAnswer;
    }
}
