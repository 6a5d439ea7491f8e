using System;

namespace Morvek.Core;

/// <summary>How many calls a frame makes, over windows of frames. Reads a counter that only grows.</summary>
struct CallsPerFrame(int counter)
{
    const int WindowFrames = 20;

    int _counter = counter, _frames, _calls, _most;

    internal int Average { get; private set; }
    internal int Most { get; private set; }

    internal void EndFrame(int counter)
    {
        int calls = counter - _counter;
        (_counter, _calls, _most) = (counter, _calls + calls, Math.Max(_most, calls));
        if (++_frames < WindowFrames) return;
        (Average, Most) = (_calls / WindowFrames, _most);
        (_frames, _calls, _most) = (0, 0, 0);
    }
}
