/*
 * Describes the render states of a pass, each fixed or read from a material at the time of the
 * call.
 */
using System;

namespace Engine;

/// <summary>
/// The values serve as array indexes, so they must run from 0 without gaps.
/// </summary>
enum PassState { SourceBlend, TargetBlend, DepthWrite, DepthTest, Cull, ColorMask, DepthClamp }

/// <summary>A render state of a pass: a number, or the material's property that holds it.</summary>
readonly record struct StateValue(int Number, int Property = 0)
{
    internal static StateValue[] Defaults()
    {
        // TargetBlend and DepthClamp are not assigned below and keep the number 0.
        var states = new StateValue[Enum.GetValues<PassState>().Length];
        states[(int)PassState.SourceBlend] = new((int)BlendFactor.One);
        states[(int)PassState.DepthWrite] = new(1);
        states[(int)PassState.DepthTest] = new((int)CompareFunction.LessEqual);
        states[(int)PassState.Cull] = new((int)CullMode.Back);
        states[(int)PassState.ColorMask] = new(15);
        return states;
    }

    internal int Read(Material material) => Property == 0 ? Number : material.GetInt(Property);
}
