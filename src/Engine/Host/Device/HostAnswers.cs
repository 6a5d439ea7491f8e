using System;

namespace Engine;

/// <summary>Calls callbacks of simulated services as late as real ones would.</summary>
static class HostAnswers
{
    /// <summary>Calls it at once for 0 frames, else at the beginning of a later frame.</summary>
    internal static void After(int frames, Action answer)
    {
        if (frames <= 0) Guard.Run(answer);
        else MainThread.Post(() => After(frames - 1, answer));
    }
}
