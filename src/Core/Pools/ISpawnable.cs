namespace Morvek.Core;

/// <summary>A component that wants to know when its object goes back to its pool.</summary>
public interface ISpawnable
{
    void OnDespawned();
}
