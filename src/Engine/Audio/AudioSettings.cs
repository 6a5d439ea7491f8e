namespace Engine;

public static class AudioSettings
{
    /// <summary>Holds all sources where they are.</summary>
    public static bool paused { get; set; }

    /// <summary>
    /// Hands the present state of all sources to the mixer. The frame does so once by itself; code that turns a sound down after that
    /// calls this, so that nothing is heard in between.
    /// </summary>
    public static void Commit() => AudioCommit.HandOver();
}
