namespace Engine;

/// <summary>
/// Counts the calls of one thing that stand in each other, such as a message whose receiver sends it again. One that leads to itself without end would
/// end the process, and with two ways round take for ever: it is called no more until the outermost call of all is over. Main thread.
/// </summary>
struct NestedCalls
{
    const int Most = 200;

    static int s_depth, s_outermost = 1;

    int _count;
    /// <summary>The outermost call in which there were too many.</summary>
    int _refusedIn;

    /// <summary>False when it must not be called. After true, <see cref="End"/> has to follow.</summary>
    /// <param name="what">What is called, for the log.</param>
    internal bool TryBegin(string what, EngineObject target)
    {
        if (_refusedIn == s_outermost) return false;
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
