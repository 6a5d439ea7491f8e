using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// Stops an event or a message that leads back to itself without end, as a scene can make it. After too many nested calls it is not called again until the
/// outermost call of any event or message has returned: with two listeners at each level it would go on for ever. The same holds for all of them when a
/// chain of different ones has used up the stack. Main thread.
/// </summary>
struct NestedCalls
{
    const int Most = 200;

    /// <summary>Nested calls of all events and messages.</summary>
    static int s_depth;
    /// <summary>The number of the present outermost call.</summary>
    static int s_outermost = 1;
    /// <summary>The outermost call that went too deep; 0 for none.</summary>
    static int s_tooDeepIn;

    int _count;
    /// <summary>The outermost call in which there were too many; 0 for none.</summary>
    int _refusedIn;

    /// <summary>False when it must not be called. After true, <see cref="End"/> has to follow.</summary>
    /// <param name="what">What is called, for the log.</param>
    internal bool TryBegin(string what, EngineObject target)
    {
        if (_refusedIn == s_outermost || s_tooDeepIn == s_outermost) return false;
        if (!RuntimeHelpers.TryEnsureSufficientExecutionStack())
        {
            if (s_depth > 0) s_tooDeepIn = s_outermost;
            Debug.Log(LogType.Error, $"{what} stands in too long a chain of others, with {target}. The rest is left out", "");
            return false;
        }
        if (_count == Most)
        {
            _refusedIn = s_outermost;
            Debug.LogError($"{what} calls itself without end, through {target}. It is left at that");
            return false;
        }
        _count++;
        s_depth++;
        return true;
    }

    internal void End()
    {
        _count--;
        if (--s_depth == 0) s_outermost++;
    }
}
