namespace Engine;

/// <summary>Yielded by a routine that goes on after this much scaled time; one object serves any number of routines.</summary>
public sealed class WaitForSeconds(float seconds)
{
    internal float Seconds { get; } = seconds;
}
