namespace Engine;

/// <summary>Calls a method of the animated object's components when the clip passes its time.</summary>
public sealed class AnimationEvent
{
    /// <summary>Seconds into the clip.</summary>
    public float time;
    public string function = "";
    public int intValue;
    public float floatValue;
    public string text = "";
}
