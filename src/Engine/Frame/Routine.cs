namespace Engine;

/// <summary>A running component routine; yield it to wait for its end.</summary>
public sealed partial class Routine
{
    internal Routine() { }
}
