using Engine;

namespace Morvek.Core;

/// <summary>Lets other systems keep something of theirs with a scene object.</summary>
public sealed class HostRuntimeUserData : Behaviour
{
    [NotStored] public object? m_userData;

    public object? UserData => m_userData;
}
