using System;
using System.IO;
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
            if (Time.frameCount == frame && picture != null && !Keep(picture)) exitCode = 1;
            Application.Quit(exitCode);
        }
    }

    static bool Keep(string picture)
    {
        try
        {
            if (Screenshot.Save(picture)) return true;
            Debug.LogError($"The picture in '{picture}' is empty: nothing was drawn in frame {Time.frameCount}.");
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Debug.LogError($"The picture cannot be saved: {failure.Message}");
        }
        return false;
    }
}
