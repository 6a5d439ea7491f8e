namespace Engine;

/// <summary>A component that can be switched off; base of the game's own components.</summary>
public abstract partial class Behaviour : Component
{
    public bool enabled { get => IsSwitchedOn; set => IsSwitchedOn = value; }
    public bool isActiveAndEnabled => IsSwitchedOn && !IsDestroyed && gameObject.activeInHierarchy;
}
