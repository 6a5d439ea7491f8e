using System;
using System.Collections.Generic;
using Morvek.Base;
using Network;
using static PlumeGame.Login.LoginFlowBase;

namespace PlumeGame.Login;

/// <summary>One login: what its stages know together, and how they wait, listen and fail.</summary>
sealed class LoginRun(LoginFlow flow, LoginContext context)
{
    /// <summary>Frames for which loading rests after it has had its part of one.</summary>
    const int LoadingPause = 2;

    readonly List<NetMessageReg> _handlers = [];
    int _nextLoadingFrame = -1;

    internal LoginFlow Flow { get; } = flow;
    internal LoginContext Context { get; } = context;
    internal LoginMode Mode { get; } = context.mode;

    /// <summary>The first login of this run of the game.</summary>
    internal bool IsFirst { get; set; }
    /// <summary>Goes to the game server without waiting for the player.</summary>
    internal bool ConnectsByItself { get; set; }
    /// <summary>What the start of the game has left to load; it is loaded while the login waits.</summary>
    internal List<(string, Func<bool>)>? Loading { get; set; }

    /// <summary>The last login, with which the game server lets the player in without the channel; null on the full way.</summary>
    internal FastLoginInfo? FastInfo { get; set; }
    internal string FastSign { get; set; } = "";

    /// <summary>The last one that was reached, and what went wrong there; 0 for nothing.</summary>
    internal int Checkpoint { get; private set; }
    internal int ErrorCode { get; private set; }

    /// <summary>Answers that still come are none to a later login.</summary>
    internal bool IsOver { get; private set; }

    /// <summary>Whole seconds, in which all deadlines are.</summary>
    internal static int Now => Utils.GetSystemTicksMS() / 1000;

    /// <summary>Every pause of a login, to be yielded: it notes how far the login is, and lets loading steps use the time.</summary>
    internal float Wait(float seconds, int checkpoint, bool loads = true)
    {
        if (checkpoint != Checkpoint)
        {
            Checkpoint = checkpoint;
            const int All = LoginCheckpoints.End - LoginCheckpoints.Begin;
            ULogFile.Shared.instance.Log("LoginProcess: {0}%, __LINE__ = {1}", (int)((checkpoint - LoginCheckpoints.Begin) / (float)All * 100), checkpoint);
        }
        return LoginFlow.ExecuteTaskFromStack(ref _nextLoadingFrame, loads ? Loading : null, seconds, LoadingPause);
    }

    /// <summary>Goes on when it is so, or when the time is up; the caller looks which.</summary>
    internal IEnumerable<float> WaitFor(Func<bool> isSo, int limitInSec, int checkpoint, bool loads = true)
    {
        for (int deadline = Now + limitInSec; !isSo() && Now <= deadline;) yield return Wait(0, checkpoint, loads);
    }

    /// <summary>Ends the login. To be yielded, as the last thing that a stage does.</summary>
    /// <param name="detail">Follows the error's text.</param>
    /// <param name="extra">Goes into the log, and is disposed.</param>
    internal float Fail(LoginError error, string detail = "", Dataset? extra = null)
    {
        const string Report = "Login flow error: {0}, message: '{1}', at: {2}, extra: '{3}'";
        object[] values = [error.Code, error.Text + detail, error.Checkpoint, extra?.ToString() ?? ""];
        if (error.IsPlayersChoice) ULogFile.Shared.instance.Log(Report, values);
        else ULogFile.Shared.instance.LogError(Report, values);
        (Checkpoint, ErrorCode, Context.failed) = (error.Checkpoint, error.Code, true);
        DeleteLoginMode();
        if (extra != null) Utils.PCall(extra.Dispose);
        LoginScreen.Open()?.ResetUIElements();
        Flow.Stop();
        return 0;
    }

    /// <summary>Until the next <see cref="StopListening"/>.</summary>
    internal void Listen(params (MessageBaseType, NetMessageHandler)[] handlers) => _handlers.Add(new NetMessageReg(handlers));

    internal void StopListening()
    {
        foreach (NetMessageReg handlers in _handlers) handlers.Dispose();
        _handlers.Clear();
    }

    internal void End()
    {
        IsOver = true;
        StopListening();
    }
}
