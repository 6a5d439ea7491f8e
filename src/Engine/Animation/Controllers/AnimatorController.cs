using System.Collections.Generic;

namespace Engine;

/// <summary>Layers of states, and what leads from one state to the next. Read from its file; shared by all animators that use it.</summary>
public sealed class AnimatorController : EngineObject
{
    internal readonly List<AnimatorLayer> Layers = [];
    /// <summary>With their first values.</summary>
    internal readonly Dictionary<string, float> Parameters = [];
}

sealed class AnimatorLayer
{
    internal string Name = "";
    internal float Weight = 1;
    internal bool IsAdditive;
    internal AvatarMask? Mask;
    internal int First;
    internal readonly List<AnimatorStateData> States = [];
    internal readonly List<AnimatorTransition> Transitions = [];

    /// <summary>-1 when there is none.</summary>
    internal int Find(int id) => States.FindIndex(state => state.Id == id);
}

/// <param name="Speed">Below 0 the clip runs backwards.</param>
sealed record AnimatorStateData(string Name, AnimationClip? Clip, float Speed, bool Loop)
{
    internal readonly int Id = Animator.StringToId(Name);
    internal readonly WrapMode Wrap = Loop ? WrapMode.Loop : WrapMode.ClampForever;
}

/// <param name="From">-1: from any state.</param>
/// <param name="At">Share of the clip that must have run; null does not wait for it.</param>
/// <param name="Seconds">How long both states are seen.</param>
sealed record AnimatorTransition(int From, int To, float? At, float Seconds, AnimatorCondition[] Conditions);

readonly record struct AnimatorCondition(string Parameter, char Sign, float Value)
{
    internal bool Holds(float now) => Sign switch
    {
        '>' => now > Value,
        '<' => now < Value,
        '!' => now != Value,
        _ => now == Value,
    };
}
