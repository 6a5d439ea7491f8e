namespace Engine;

/// <summary>The steps of a frame that join several parts of the engine. A failing part never keeps the next from running.</summary>
static class FrameSteps
{
    static EngineHost Host => EngineHost.Current!;

    internal static void BeginFrame()
    {
        Host.WaitForFrame();
        Time.BeginFrame(Host.Clock.Now);
    }

    internal static void ReceiveEvents()
    {
        Guard.Run(PollEvents);
        MemoryLoad.Check();
        Guard.Run(InputState.BeginFrame);
        MainThread.RunPosted();
        SceneSwitch.RunPending();
    }

    internal static void RunFixedSteps()
    {
        while (Time.NextFixedStep())
        {
            Guard.Run(LifeCycle.RunStarts);
            Guard.Run(LifeCycle.RunFixedUpdate);
            Guard.Run(PhysicsWorld.Step);
        }
    }

    internal static void RunUpdate()
    {
        Guard.Run(LifeCycle.RunStarts);
        Guard.Run(DialogKeys.Step);
        LifeCycle.RunUpdate();
    }

    internal static void RunLateUpdate()
    {
        Guard.Run(LifeCycle.RunStarts);
        LifeCycle.RunLateUpdate();
    }

    internal static void UpdateEffectsAndLayout()
    {
        Guard.Run(ParticleWorld.Update);
        Guard.Run(UiLayout.Update);
        AudioCommit.Run();
    }

    internal static void DrawOverlays()
    {
        // A hidden window gets no pictures. The cameras look at the same flag.
        if (Host.IsPaused) return;
        Guard.Run(ImmediateGui.Run);
        DebugShapes.Run();
    }

    internal static void Present()
    {
        if (!Host.IsPaused) Guard.Run(Swap);
        Host.CheckForQuit();
    }

    static void PollEvents() => Host.PollEvents();
    static void Swap() => Host.Present();
}
