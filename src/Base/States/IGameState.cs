namespace Morvek.GameManager;

/// <summary>A screen or mode of the game, on the stack of an <see cref="IGameScene"/>.</summary>
public abstract class IGameState
{
    public virtual void OnLoad() { }
    public virtual void OnRelease() { }
    public virtual void OnEnter(StateCue cue) { }
    public virtual void OnSuspend(StateCue cue) { }
    public virtual void OnResume(StateCue cue) { }
    public virtual void OnLeave(StateCue cue) { }

    /// <summary>False asks to leave.</summary>
    public virtual bool OnUpdate(float deltaTime) => true;
    public virtual bool OnRender() => true;

    /// <summary>True when the transition has finished.</summary>
    public virtual bool OnTransitionIn(float dt) => true;
    public virtual bool OnTransitionOut(float dt) => true;
}
