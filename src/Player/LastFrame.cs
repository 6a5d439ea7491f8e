using System;
using Engine;
using Engine.FrameSystems;

/// <summary>Ends the program after a number of frames and keeps the last picture.</summary>
static class LastFrame
{
    readonly struct SavePictureAndQuit;

    internal static void Schedule(int frame, string? picture)
    {
        int exitCode = 0;
        var loop = PlayerLoop.Get();
        foreach (ref var system in loop.subSystems.AsSpan())
        {
            if (system.type == typeof(PostLateUpdate)) system.subSystems = [.. system.subSystems!, new(typeof(SavePictureAndQuit), Run)];
        }
        PlayerLoop.Set(loop);

        void Run()
        {
            if (Time.frameCount < frame) return;
            if (Time.frameCount == frame && picture != null && !Screenshot.Save(picture))
            {
                Debug.LogError($"The picture in '{picture}' is empty: nothing was drawn in frame {frame}.");
                exitCode = 1;
            }
            Application.Quit(exitCode);
        }
    }
}
