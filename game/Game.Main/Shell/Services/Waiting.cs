using System.Collections.Generic;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Shows the turning leaf as long as anybody asks for it.</summary>
static class Waiting
{
    static readonly HashSet<int> s_tokens = [];
    static int s_last;

    /// <summary>Gives the token to stop it by.</summary>
    /// <param name="timeout">Seconds after which it stops by itself; 0 for never.</param>
    internal static int Start(float timeout)
    {
        int token = ++s_last;
        s_tokens.Add(token);
        if (s_tokens.Count == 1) GameWindows.Open<WaitingWindow>();
        if (timeout > 0) Root.PostCall(static token => Stop(token), token, timeout);
        return token;
    }

    /// <summary>False for a token that has stopped already.</summary>
    internal static bool Stop(int token)
    {
        if (!s_tokens.Remove(token)) return false;
        if (s_tokens.Count == 0) GameWindows.Close<WaitingWindow>();
        return true;
    }
}
