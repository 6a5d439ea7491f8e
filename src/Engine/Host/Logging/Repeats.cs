using System.Collections.Generic;
using System.Threading;

namespace Engine;

/// <summary>Counts how often the terminal got each message. One of every frame would push all others out of sight. Any thread.</summary>
public sealed class Repeats
{
    const int Most = 5, MostKnown = 500;

    readonly Lock _lock = new();
    readonly Dictionary<string, int> _shown = [];

    /// <summary>False for a message that was shown often enough.</summary>
    /// <param name="note">What to say in its place, once; otherwise empty.</param>
    public bool MayShow(string message, out string note)
    {
        lock (_lock)
        {
            if (_shown.Count > MostKnown) _shown.Clear();
            int count = _shown[message] = _shown.GetValueOrDefault(message) + 1;
            note = count == Most + 1 ? $"From now on only the log file has: {message.Split('\n')[0]}" : "";
            return count <= Most;
        }
    }
}
