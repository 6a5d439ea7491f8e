namespace Engine;

public abstract partial class EngineHost
{
    static volatile bool s_quitRequested, s_mustEnd;
    static volatile int s_exitCode;

    /// <summary>All objects are destroyed; the process is about to exit.</summary>
    public bool HasEnded { get; private set; }
    public int ExitCode => s_exitCode;
    protected static bool IsQuitRequested => s_quitRequested || s_mustEnd;

    /// <summary>Ends the engine after this frame. Unlike with <see cref="Application.Quit"/> nobody is asked: it is the host that ends. Any thread.</summary>
    public static void RequestEnd(int exitCode = 0)
    {
        s_exitCode = exitCode;
        s_mustEnd = true;
    }

    internal static void RequestQuit(int exitCode)
    {
        s_exitCode = exitCode;
        s_quitRequested = true;
    }

    /// <summary>The last thing in a frame. A quit asked for by a listener counts for the next frame.</summary>
    internal void CheckForQuit()
    {
        if (!IsQuitRequested) return;
        s_quitRequested = false;
        if (s_mustEnd || Application.AskToQuit()) End();
    }

    void End()
    {
        Guard.Run(LifeCycle.SendQuit);
        Guard.Run(LifeCycle.DestroyEverything);
        HasEnded = true;
        Guard.Run(PlayerPrefs.Save);
        Guard.Run(SecureStore.Save);
        Guard.Run(CloseDevices);
    }
}
