namespace Engine;

/// <summary>A point of an <see cref="AnimationCurve"/> with the slopes on both its sides.</summary>
public struct Keyframe(float time, float value, float inTangent = 0, float outTangent = 0)
{
    public float time = time, value = value, inTangent = inTangent, outTangent = outTangent;

    /// <summary>Kept for whoever edits the curve; it does not change the values.</summary>
    public int tangentMode;
}
