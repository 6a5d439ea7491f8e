using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Core.Net;

namespace quicksdk;

/// <summary>Asks the service that keeps the channel's accounts.</summary>
static class AccountService
{
    const int TimeoutInSec = 10;

    /// <summary>Answers the user, or what went wrong, and whether the service wants no such account.</summary>
    /// <param name="name">Empty for somebody new, whom the service gives a name.</param>
    internal static void SignIn(string name, Action<UserInfo?, string?, bool> answer) =>
        Ask(name.Length > 0 ? "signin" : "signup", [new("name", name)], (json, error, isRefused) =>
        {
            UserInfo? user = json is not { IsObject: true } ? null
                : new UserInfo { uid = json.Get("uid", ""), userName = json.Get("name", ""), token = json.Get("token", "") };
            answer(user, error ?? (string.IsNullOrEmpty(user?.uid) ? "the service gave no account" : null), isRefused);
        });

    /// <summary>Who has played here, oldest first; nobody when the service does not answer.</summary>
    internal static void ListNames(Action<string[]> answer) =>
        Ask("names", [], (json, _, _) => answer(json is { IsArray: true } ? [.. json.Children.ToArray().Select(static name => name.Text ?? "")] : []));

    static void Ask(string what, IEnumerable<KeyValuePair<string, string>> fields, Action<JsonNode?, string?, bool> answer)
    {
        WebRequest request = WebRequest.Post($"{Application.channel.Service}/{what}", fields);
        (request.timeout, request.sizeLimit) = (TimeoutInSec, SimpleDownloader.LargestFile);
        request.Send();
        DeferredActionQueue.PostTick(() =>
        {
            if (!request.isDone) return false;
            using (request)
            {
                string? error = request.result == WebRequestResult.Success ? null : request.error ?? request.result.ToString();
                JsonNode? json = error == null ? JsonNode.Parse(((BufferDownloadHandler)request.downloadHandler!).text) : null;
                answer(json, error, request.responseCode is >= 400 and < 500);
            }
            return true;
        });
    }
}
