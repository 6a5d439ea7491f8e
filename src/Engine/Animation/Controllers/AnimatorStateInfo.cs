namespace Engine;

/// <summary>The state that a layer is in.</summary>
/// <param name="normalizedTime">1 at the end of the clip, growing with every round.</param>
public readonly record struct AnimatorStateInfo(int id, float normalizedTime, bool loop)
{
    public bool IsName(string name) => id == Animator.StringToId(name);
}
