using System;

namespace Engine;

/// <summary>Lets the answers of a simulated system arrive when those of a real one would.</summary>
static class HostAnswers
{
    /// <summary>0 answers inside the call, else in the early part of a later frame.</summary>
    internal static void After(int frames, Action answer)
    {
        if (frames <= 0) Guard.Run(answer);
        else MainThread.Post(() => After(frames - 1, answer));
    }
}
