/*
 * Plays random lists of steps in which two heroes and a sword have their layers set and restored
 * while the sword changes hands. Play carries out one list on fresh objects, restores every keeper
 * at the end and gives back null, or a text with the layers found and expected, to the random
 * check that called it.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

/// <summary>
/// A sword that went from hand to hand used to stay on the layer of a hero who no longer had it, and what the game moved between two changes used to go back
/// to where it was before the first.
/// </summary>
public sealed class LayerStepsTests
{
    enum Deed { Move, Restore, Take, Drop, Own }

    readonly record struct Step(Deed Do, int Who, int Layer);

    [Fact]
    public void When_all_keepers_have_restored_their_layers_each_object_has_its_own()
    {
        TestHost.Get();
        RandomSteps.Check(3000, 12, static random => new Step((Deed)random.Next(5), random.Next(3), 8 + random.Next(4)), Play);
    }

    static string? Play(IReadOnlyList<Step> steps)
    {
        GameObject[] heroes = [new("hero"), new("friend")], hands = [new("hand"), new("hand")];
        GameObject sword = new("sword"), gem = new("gem");
        GameObject[] all = [.. heroes, .. hands, sword, gem];
        for (int i = 0; i < all.Length; i++) all[i].layer = i + 1;
        for (int i = 0; i < 2; i++) hands[i].transform.SetParent(heroes[i].transform);
        gem.transform.SetParent(sword.transform);
        // Who in a step is an index into this array: 0 and 1 are the heroes, 2 is the sword.
        GOU_LayerKeeper[] keepers = Array.ConvertAll([.. heroes, sword], static owner => owner.AddComponent<GOU_LayerKeeper>());
        int[] own = Array.ConvertAll(all, static item => item.layer);
        bool[] isMoved = new bool[keepers.Length];
        foreach (Step step in steps)
        {
            if (step.Do is Deed.Move or Deed.Restore) isMoved[step.Who] = step.Do == Deed.Move;
            switch (step.Do)
            {
                case Deed.Move: keepers[step.Who].SetLayer(step.Layer, true, 0); break;
                case Deed.Restore: keepers[step.Who].ResetLayer(true, 0); break;
                // Who runs up to 2, so the remainder picks one of the two hands, and 0 and 2 both
                // mean the first.
                case Deed.Take: sword.transform.SetParent(hands[step.Who % 2].transform); break;
                case Deed.Drop: sword.transform.SetParent(null); break;
                // An own layer changes only while no keeper's last deed is a move, and the
                // expected layer changes along with the real one.
                case Deed.Own when !isMoved.Contains(true):
                    own[Array.IndexOf(all, keepers[step.Who].gameObject)] = keepers[step.Who].gameObject.layer = step.Layer;
                    break;
            }
        }
        foreach (GOU_LayerKeeper keeper in keepers) keeper.ResetLayer(true, 0);
        string shown = string.Join(' ', all.Select(static item => item.layer)), expected = string.Join(' ', own);
        // Taken out of the hand first, else destroying the hero would destroy the sword too,
        // before its own turn.
        sword.transform.SetParent(null);
        foreach (GameObject root in (GameObject[])[.. heroes, sword]) EngineObject.DestroyImmediate(root);
        return shown == expected ? null : $"{shown} in place of {expected}";
    }
}
