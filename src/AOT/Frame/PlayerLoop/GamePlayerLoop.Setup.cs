/*
 * Hooks the frame measurement into the engine once the first scene is there. Setup starts the
 * statistics, subscribes to the camera events, puts the begin and end calls into the player loop
 * and logs the resulting tree. The camera handlers then leave their render times in static fields,
 * where a negative time means that none was taken.
 */
using System;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

public static partial class GamePlayerLoop
{
    // Their names mark the two places in the engine's frame.
    readonly struct __PlayerLoop_BeginFrame
    {
        internal static void Invoke() => BeginFrame();
    }

    readonly struct __PlayerLoop_EndFrame
    {
        internal static void Invoke() => EndFrame();
    }

    [StartupHook(StartupPhase.AfterFirstScene)]
    static void Setup()
    {
        ResetStatistics(Time.realtimeSinceStartup, MathF.Max(Time.unscaledDeltaTime, 0.001f));
        SetupCameraCallback();
        PlayerLoopSystem root = PlayerLoop.Get();
        int time = FindPlayerLoopSystem(root.subSystems, "TimeUpdate");
        if (time >= 0)
        {
            // The insertion builds a new array, and only through this ref does it land in the tree
            // that is set below.
            ref PlayerLoopSystem[]? steps = ref root.subSystems![time].subSystems;
            int update = FindPlayerLoopSystem(steps, "WaitForLastPresentationAndUpdateTime");
            if (update >= 0) InsertPlayerLoopSystem(ref steps, new PlayerLoopSystem(typeof(__PlayerLoop_BeginFrame), __PlayerLoop_BeginFrame.Invoke), update + 1);
        }
        int last = FindPlayerLoopSystem(root.subSystems, "PostLateUpdate");
        if (last >= 0)
        {
            ref PlayerLoopSystem[]? steps = ref root.subSystems![last].subSystems;
            InsertPlayerLoopSystem(ref steps, new PlayerLoopSystem(typeof(__PlayerLoop_EndFrame), __PlayerLoop_EndFrame.Invoke), steps?.Length ?? 0);
        }
        PlayerLoop.Set(root);
        Dump();
    }

    /// <summary>
    /// Compares the short type name and gives the first match, or -1 for a missing list or no
    /// match.
    /// </summary>
    static int FindPlayerLoopSystem(PlayerLoopSystem[]? systems, string typename) =>
        systems == null ? -1 : Array.FindIndex(systems, system => system.type?.Name == typename);

    /// <summary>
    /// The index must be from 0 to the length; for an empty or missing list it is ignored.
    /// </summary>
    static void InsertPlayerLoopSystem(ref PlayerLoopSystem[]? systems, PlayerLoopSystem system, int index) =>
        systems = systems is not { Length: > 0 } ? [system] : [.. systems.AsSpan(0, index), system, .. systems.AsSpan(index)];

    static void SetupCameraCallback()
    {
        // Without a pipeline of its own the engine raises both kinds; taking one of them is enough.
        Camera.onPreCull -= _BeginCamera;
        Camera.onPostRender -= _EndCamera;
        Camera.onPreCull += _BeginCamera;
        Camera.onPostRender += _EndCamera;
    }

    static void _BeginCamera(Camera camera)
    {
        float now = Time.realtimeSinceStartup;
        // Only the first camera of a frame sets the begin, and none does before a last camera is
        // known.
        if (_lastCamera != null && _cameraTraceFrame != Time.frameCount) (_cameraTraceFrame, _renderBeginTime) = (Time.frameCount, now);
        _perCameraRenderBeginTime = now;
    }

    static void _EndCamera(Camera camera)
    {
        float now = Time.realtimeSinceStartup;
        // Adds the time inside each camera, without the gaps between them.
        if (_perCameraRenderBeginTime >= 0) _renderTime += now - _perCameraRenderBeginTime;
        _perCameraRenderBeginTime = NotTaken;
        if (camera == _lastCamera && _renderBeginTime >= 0) _renderEndTime = now;
    }

    static void Dump()
    {
        StringBuilder? text = StringBuilderPool.Alloc(true);
        try
        {
            RecursivePlayerLoopPrint(PlayerLoop.Get(), text, 0);
        }
        finally
        {
            ULogFile.Shared.instance.Log(text.ToString());
            StringBuilderPool.Free(ref text);
        }
    }

    static void RecursivePlayerLoopPrint(in PlayerLoopSystem system, StringBuilder text, int depth)
    {
        // A system without a type prints no line, but its children still appear one level deeper.
        if (depth == 0) text.AppendLine("ROOT NODE");
        else if (system.type != null) text.Append('\t', depth).AppendLine(system.type.Name);
        foreach (PlayerLoopSystem sub in system.subSystems ?? []) RecursivePlayerLoopPrint(sub, text, depth + 1);
    }
}
