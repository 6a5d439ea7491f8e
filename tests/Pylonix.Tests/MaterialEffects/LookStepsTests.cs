/*
 * Compares a model that went through random steps with one that got only the lasting ones, and
 * expects both to look the same at rest. Play runs the steps on the first stage, ends its effects
 * and state, and replays the last tint, group, main and addon effect on the second. Rest lets both
 * settle and turns their look into text, so a difference can be reported as a message.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx.MatFX;

namespace Morvek.Pylonix.Tests.MaterialEffects;

/// <summary>A model that was poisoned used to stay green as long as it had an outline.</summary>
public sealed class LookStepsTests
{
    enum Deed { State, Tint, StartColor, StopColor, StopColors, Group, MainFX, AddonFX, Refresh, Pass }

    readonly record struct Step(Deed Do, int Value);

    /// <summary>
    /// Indexed by a step's value, 0 to 4, so the length must match random.Next(5); null takes the
    /// tint off.
    /// </summary>
    static readonly Color?[] s_tints = [null, Color.red, new Color(0.5f, 1, 0.5f, 1), null, Color.white];

    [Fact]
    public void At_rest_a_model_shows_what_lasts_and_nothing_of_what_has_ended()
    {
        Deed[] deeds = Enum.GetValues<Deed>();
        RandomSteps.Check(80, 14, random => new Step(deeds[random.Next(deeds.Length)], random.Next(5)), Play);
    }

    static string? Play(IReadOnlyList<Step> steps)
    {
        using ModelStage played = new(), plain = new();
        // The last step of each kind counts.
        Dictionary<Deed, Step> lasting = [];
        foreach (Step step in steps)
        {
            Do(played, step);
            if (step.Do is Deed.Tint or Deed.Group or Deed.MainFX or Deed.AddonFX) lasting[step.Do] = step;
        }
        // The plain stage never had colour effects or states, so both must be ended here before
        // the looks can be compared.
        played.Machine.StopAllColorFX();
        played.Machine.TryTransTo(StateId.None, null);
        foreach (Step step in lasting.Values) Do(plain, step);
        (string shown, string wanted) = (Rest(played), Rest(plain));
        return shown == wanted ? null : $"{shown} in place of {wanted}";
    }

    static void Do(ModelStage stage, Step step)
    {
        BaseMaterialFSM machine = stage.Machine;
        switch (step.Do)
        {
            case Deed.State: machine.TryTransTo((StateId)step.Value, null); break;
            case Deed.Tint: machine.SetTintColor(s_tints[step.Value]); break;
            // The remainder folds the five values into the range of the enum, so 4 starts the same
            // effect as 0.
            case Deed.StartColor: machine.StartColorFX((ColorFX)(step.Value % 4)); break;
            case Deed.StopColor: machine.StopColorFX((ColorFX)(step.Value % 4)); break;
            case Deed.StopColors: machine.StopAllColorFX(); break;
            case Deed.Group: machine.SetGroup((Group)(step.Value % 2)); break;
            case Deed.MainFX: machine.SetMainFX((MainFX)(step.Value % 3)); break;
            case Deed.AddonFX: machine.SetAddonFX((AddonFX)(step.Value % 2)); break;
            case Deed.Refresh: machine.Refresh(); break;
            case Deed.Pass: stage.Step(1 + step.Value, 0.3); break;
        }
    }

    static string Rest(ModelStage stage)
    {
        stage.Step(30, 0.3);
        Material shown = stage.Shown;
        // Sorted, because the order in which keywords were switched on is no difference in look.
        string keywords = string.Join(' ', shown.keywords.Order());
        // Whether the shared material is shown goes in as true or false, which can be compared
        // between two stages.
        return $"{stage.State}, shared: {shown == stage.Shared}, {shown.shader!.name}, {stage.Color}, {keywords}, queue {shown.renderQueue}";
    }
}
