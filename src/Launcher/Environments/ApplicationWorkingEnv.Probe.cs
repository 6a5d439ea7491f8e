using System;
using System.Net;
using Morvek.Base;
using Morvek.Core;

namespace Assets.Plugins.Launcher;

public sealed partial class ApplicationWorkingEnv
{
    const int NotProbed = -2, Probing = -1, Outside = 0, Inside = 1;
    const float ProbeTimeout = 2;

    static int __internalDevEnv = NotProbed;
    static bool __internalDevEnvIsConfirmed;

    public static bool internalDevEnvIsConfirmed => __internalDevEnvIsConfirmed;

    /// <summary>
    /// Whether the developers' collector answers, which only their own network reaches. Asked once; a question that cannot wait
    /// blocks for at most two seconds.
    /// </summary>
    public static bool IsInternalDevEnv(bool? useEngineWebAsyncRequest = null)
    {
        bool isAsync = useEngineWebAsyncRequest ?? false;
        if (__internalDevEnv == NotProbed || (__internalDevEnv == Probing && !isAsync)) Probe(isAsync);
        return __internalDevEnv > Outside;
    }

    /// <summary>True for whoever settles the question first. Being told so does not make a device one of the developers'.</summary>
    public static bool EnsureInternalDevEnv(bool isDevEnv)
    {
        if (__internalDevEnvIsConfirmed) return false;
        Confirm(Outside);
        return true;
    }

    static void Probe(bool isAsync)
    {
        string? url = null;
        if (isAsync) Set(Probing);
        var answer = new WebGamePost().Post(ref url, 0, false, ProbeTimeout, isAsync, null, isAsync ? OnAnswer : null);
        if (!isAsync) Confirm(Judge(answer));
    }

    static void OnAnswer(object? context, (HttpStatusCode, string) answer)
    {
        if (!__internalDevEnvIsConfirmed || __internalDevEnv == Probing) Confirm(Judge(answer));
    }

    static int Judge((HttpStatusCode Code, string Text) answer) =>
        answer.Code == HttpStatusCode.OK && answer.Text.Equals(WebGamePost.ResultOK, StringComparison.OrdinalIgnoreCase) ? Inside : Outside;

    static void Confirm(int state)
    {
        Set(state);
        __internalDevEnvIsConfirmed = true;
    }

    static void Set(int state)
    {
        if (state != __internalDevEnv) ULogFile.Shared.instance.Log("InternalDevEnv: {0} -> {1}", __internalDevEnv, state);
        __internalDevEnv = state;
    }
}
