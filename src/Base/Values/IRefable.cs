namespace Morvek.Base;

/// <summary>An object that goes back to a pool and is handed out again: its id tells one use from the next.</summary>
public interface IRefable
{
    /// <summary>Above 0 while taken from a pool, 0 inside it, -1 for an object that never was in one.</summary>
    ID64 GetRefID();
}
