// Types without members whose names mark the places of a frame, in its order.
namespace Engine.FrameSystems;

/// <summary>
/// These types only label nodes; the order that runs comes from the array in PlayerLoop.GetDefault,
/// not from the declarations here.
/// </summary>
public readonly struct TimeUpdate
{
    public readonly struct WaitForLastPresentationAndUpdateTime;
}

public readonly struct EarlyUpdate
{
    public readonly struct ReceiveEvents;
}

public readonly struct FixedUpdate
{
    /// <summary>
    /// One system holds the whole loop of fixed steps, so a single frame may run none or several.
    /// </summary>
    public readonly struct RunFixedSteps;
}

public readonly struct Update
{
    public readonly struct RunBehaviourUpdate;
    public readonly struct RunRoutines;
}

public readonly struct PreLateUpdate
{
    public readonly struct UpdateAnimation;
    public readonly struct RunBehaviourLateUpdate;
}

public readonly struct PostLateUpdate
{
    public readonly struct UpdateEffectsAndLayout;
    /// <summary>
    /// Destruction is flushed twice, here and after the end-of-frame routines; two types keep the
    /// places apart.
    /// </summary>
    public readonly struct DestroyBeforeRendering;
    public readonly struct RenderCameras;
    public readonly struct DrawOverlays;
    public readonly struct RunEndOfFrameRoutines;
    public readonly struct DestroyAfterRendering;
}

public readonly struct Present
{
    public readonly struct SwapAndCheckForQuit;
}
