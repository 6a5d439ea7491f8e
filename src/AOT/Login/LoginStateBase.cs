using System;
using System.Collections.Generic;
using System.Diagnostics;
using Engine;
using Morvek.Base;
using Morvek.GameManager;
using PlumeGame.Login;

namespace PlumeGame;

/// <summary>The game's state in which a player signs in; it owns the login.</summary>
public abstract class LoginStateBase(IGameScene mgr) : GameStateBase(mgr, GameStateId.Login)
{
    /// <summary>What a step may cost without a pause after it, and the time that is counted at most, in seconds.</summary>
    const float FreeTime = 0.01f, CountedTime = 0.21f, TimeOfTenFrames = 0.2f;
    /// <summary>Frames until a step that has failed is tried again.</summary>
    const int RestAfterFailure = 60;

    protected readonly LoginFlowBase? m_flow = LoginFlowBase.CreateInstance();

    public LoginFlowBase? flow => m_flow;

    public static LoginStateBase? Get() =>
        IGameSceneManagerAPI.Static.sharedInstanceUnsafe == null ? null : IGameSceneManagerAPI.Static.curScene?.GetLoadedState<LoginStateBase>();

    /// <summary>
    /// Works on loading steps while the login waits, at most once a frame, and then rests for some frames. The last of the stack comes first.
    /// </summary>
    /// <param name="processFrame">Nothing is done before the frame after this one.</param>
    /// <param name="stepMode">Asks a step that is not done again in another round only.</param>
    /// <returns>What is left of the time that the login wants to wait.</returns>
    public static float ExecuteTaskFromStack(
        ref int processFrame, List<(string name, Func<bool> isDone)>? taskStack, float time, int skipFrameGap, bool stepMode, float breakTime)
    {
        if (processFrame >= Time.frameCount) return time;
        processFrame = Time.frameCount;
        if (taskStack == null) return time;
        long start = Stopwatch.GetTimestamp();
        float Elapsed() => (float)Stopwatch.GetElapsedTime(start).TotalSeconds;
        float elapsed;
        bool hasFailed = false;
        do
        {
            if (taskStack.Count == 0) return time;
            // A step that waits for a later frame must not be asked for ever.
            while (!Step(taskStack, ref hasFailed) && !stepMode && Elapsed() <= breakTime) { }
            elapsed = Elapsed();
        }
        while (elapsed <= breakTime && !hasFailed);
        if (hasFailed) skipFrameGap += RestAfterFailure;
        if (elapsed >= FreeTime) skipFrameGap += (int)MathF.Round(10 * (MathF.Min(elapsed, CountedTime) - FreeTime) / TimeOfTenFrames);
        if (skipFrameGap > 0) processFrame += skipFrameGap;
        return MathF.Max(time - elapsed, 0);
    }

    /// <summary>True when the step on top needs no further call in this round.</summary>
    static bool Step(List<(string name, Func<bool> isDone)> taskStack, ref bool hasFailed)
    {
        (string name, Func<bool> isDone) = taskStack[^1];
        try
        {
            if (!isDone()) return false;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return hasFailed = true;
        }
        taskStack.RemoveAt(taskStack.Count - 1);
        ULogFile.Shared.instance.Log(taskStack.Count > 0 ? "Execute task stealthily: <{0}> finished." : "Execute last task stealthily: <{0}> finished.", name);
        return true;
    }
}
