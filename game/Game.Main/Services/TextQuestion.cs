using System;
using System.Collections.Generic;
using System.Globalization;
using DistChannelSDK.Netease.Yidun;
using Engine;
using Game;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Asks whether others may read what a player has written: first the list of words on the device, then the service that the settings name.</summary>
sealed class TextQuestion : IDisposable
{
    internal enum Verdict { None, Passes, Refused, NoAnswer }

    const int TimeoutInSec = 8, Answered = 200;

    readonly WebRequest? _request;

    internal TextQuestion(string text)
    {
        if (WordFilter.ContainsMaskedWords(text)) return;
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

    /// <summary><see cref="Verdict.None"/> while the service thinks.</summary>
    internal Verdict Answer => _request == null ? Verdict.Refused : !_request.isDone ? Verdict.None : Read(_request);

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
