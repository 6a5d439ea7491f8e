using System;
using System.IO;
using Engine;
using Engine.FrameSystems;
using Launcher;
using Morvek.Base;

/// <summary>
/// Ends the program a number of frames after the loading screen has gone, and keeps the last picture. It is for tests, so the game's errors make a
/// failure of the run.
/// </summary>
static class LastFrame
{
    readonly struct SavePictureAndQuit;

    /// <summary>Frames for an update and a start; nobody waits for a loading screen that never ends.</summary>
    const int MostLoading = 7200;

    /// <param name="isOffline">Then failed downloads are no failure of the run.</param>
    internal static void Schedule(int count, string? picture, bool isOffline)
    {
        int start = 0, exitCode = 0;
        if (!isOffline) LogFile.logHook += Hear;
        var loop = PlayerLoop.Get();
        foreach (ref var system in loop.subSystems.AsSpan())
        {
            if (system.type == typeof(PostLateUpdate)) system.subSystems = [.. system.subSystems!, new(typeof(SavePictureAndQuit), Run)];
        }
        PlayerLoop.Set(loop);

        void Run()
        {
            if (BehaviourEntry.failure.Length > 0)
            {
                Console.Error.WriteLine(BehaviourEntry.failure);
                EngineHost.RequestEnd(1);
                return;
            }
            if (SimpleProgressUI.isOpened)
            {
                start = Time.frameCount;
                if (start < MostLoading) return;
                Console.Error.WriteLine($"The loading screen is still there in frame {start}.");
                EngineHost.RequestEnd(1);
                return;
            }
            int played = Time.frameCount - start;
            if (played < count) return;
            if (played == count && picture != null && !Keep(picture)) exitCode = 1;
            EngineHost.RequestEnd(exitCode);
        }

        void Hear(LogFile.EngineLogArgs entry)
        {
            if (entry.type is LogType.Error or LogType.Assert or LogType.Exception) exitCode = 1;
        }
    }

    static bool Keep(string picture)
    {
        try
        {
            if (Screenshot.Save(picture)) return true;
            Console.Error.WriteLine($"The picture in '{picture}' is empty: nothing was drawn in frame {Time.frameCount}.");
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Console.Error.WriteLine($"The picture cannot be saved: {failure.Message}");
        }
        return false;
    }
}
