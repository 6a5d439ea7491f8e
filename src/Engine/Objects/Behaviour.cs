using System;

namespace Engine;

/// <summary>A component that can be switched off; base of the game's own components.</summary>
public abstract partial class Behaviour : Component
{
    public bool enabled { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public bool isActiveAndEnabled => throw new NotImplementedException();
}
