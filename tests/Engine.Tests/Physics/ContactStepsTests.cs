/*
 * Plays random series of steps on six boxes and checks that each listener holds just the colliders
 * that a plain pairwise model expects. Play applies the steps to a fresh stage; Run steps the
 * world and compares what the listeners gathered with what Touch computes. Null means that all
 * agreed, a text tells the first fault. The rule between the two layers outlives a stage, so Play
 * sets it anew at its start and the test lifts it at the end.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

/// <summary>Random changes to boxes, against a model that compares all pairs after every step.</summary>
public class ContactStepsTests
{
    enum Act { Run, Move, Switch, Enable, Layer, Ignore, Trigger, Resize, Replace, Layout }

    readonly record struct Step(Act Act, int Box, int Value)
    {
        public override string ToString() => $"{Act} {Box} {Value}";
    }

    const int Boxes = 6, LayerA = 20, LayerB = 21;

    sealed class Listener : Behaviour
    {
        internal readonly HashSet<Collider> Inside = [];
        internal readonly List<Collider> Stayed = [];
        internal string? Fault;

        /// <summary>
        /// The right side of ??= runs only while Fault is null: the first fault is kept, and Inside
        /// no longer changes after it. Run therefore looks at Fault before it compares the sets.
        /// </summary>
        void OnTriggerEnter(Collider other) => Fault ??= Inside.Add(other) ? null : "entered twice";
        void OnTriggerExit(Collider other) => Fault ??= Inside.Remove(other) ? null : "left before it came";
        void OnTriggerStay(Collider other) => Stayed.Add(other);
        /// <summary>
        /// Switching the object off empties the set without any exits. An exit heard later would be
        /// a fault, and once it is on again its neighbours must enter anew.
        /// </summary>
        void OnDisable() => Inside.Clear();
    }

    [Fact]
    public void Triggers_hold_what_is_inside_them_whatever_changes()
    {
        // Next gives -2 to 9 and Max lifts the negatives to 0, so Run comes up three times in
        // twelve and each other act once. A new act needs a higher upper bound.
        RandomSteps.Check(150, 80, static random => new Step((Act)Math.Max(0, random.Next(-2, 10)), random.Next(Boxes), random.Next(16)), Play);
        Physics.IgnoreLayerCollision(LayerA, LayerB, false);
    }

    static string? Play(IReadOnlyList<Step> steps)
    {
        using var stage = new Stage();
        Physics.IgnoreLayerCollision(LayerA, LayerB);
        var boxes = new BoxCollider[Boxes];
        for (int i = 0; i < Boxes; i++) boxes[i] = Add(stage, i);
        foreach (Step step in steps)
        {
            BoxCollider box = boxes[step.Box];
            switch (step.Act)
            {
                // Without a fault the guard fails, no case matches and the loop goes on.
                case Act.Run when Run(boxes) is { } fault: return fault;
                case Act.Move: box.transform.position = PlaceOf(step.Value); break;
                case Act.Switch: box.gameObject.SetActive(!box.gameObject.activeSelf); break;
                case Act.Enable: box.enabled = !box.enabled; break;
                case Act.Layer: box.gameObject.layer = box.gameObject.layer == LayerA ? LayerB : LayerA; break;
                case Act.Ignore: Physics.IgnoreLayerCollision(LayerA, LayerB, step.Value % 2 == 0); break;
                case Act.Trigger: box.isTrigger = !box.isTrigger; break;
                case Act.Resize: box.size = Vector3.one * (1 + step.Value % 3); break;
                case Act.Replace:
                    // The array gets the new box at once, so no later step meets a destroyed one.
                    // Value picks its place and whether it is a trigger.
                    EngineObject.DestroyImmediate(box.gameObject);
                    boxes[step.Box] = Add(stage, step.Value);
                    break;
                case Act.Layout: box.gameObject.AddComponent<RectTransform>(); break;
            }
        }
        return Run(boxes);
    }

    static Vector3 PlaceOf(int value) => new(value % 4 * 0.9f, value / 4 * 0.9f, 0);

    static BoxCollider Add(Stage stage, int value)
    {
        var listener = stage.Add<Listener>($"box {value}");
        (listener.transform.position, listener.gameObject.layer) = (PlaceOf(value), LayerA);
        var box = listener.gameObject.AddComponent<BoxCollider>();
        box.isTrigger = value % 2 == 0;
        return box;
    }

    static string? Run(BoxCollider[] boxes)
    {
        PhysicsWorld.Step();
        foreach (BoxCollider box in boxes)
        {
            var listener = box.GetComponent<Listener>()!;
            HashSet<Collider> expected = [.. boxes.Where(other => Touch(box, other))];
            if (listener.Fault != null) return $"{box.name}: {listener.Fault}";
            if (!listener.Inside.SetEquals(expected))
                return $"{box.name} holds {NamesOf(listener.Inside)} instead of {NamesOf(expected)}";
            // A collider inside may go without a stay, as when it has just entered; only repeats
            // and strangers are faults.
            if (listener.Stayed.Distinct().Count() != listener.Stayed.Count || !expected.IsSupersetOf(listener.Stayed))
                return $"{box.name} was told wrongly who stays";
            listener.Stayed.Clear();
        }
        return null;
    }

    static string NamesOf(IEnumerable<Collider> colliders) => string.Join(' ', colliders.Select(static one => one.name));

    /// <summary>
    /// Places differ by 0, 0.9, 1.8 or 2.7 along an axis and reaches run from 1 to 3 in halves, so
    /// no pair lies right on the border. Sizes 1 and 3 reach 2 and touch at 1.8; sizes 1 and 2
    /// reach 1.5 and do not.
    /// </summary>
    static bool Touch(BoxCollider a, BoxCollider b)
    {
        if (a == b || !IsOn(a) || !IsOn(b) || !(a.isTrigger || b.isTrigger)) return false;
        if (Physics.GetIgnoreLayerCollision(a.gameObject.layer, b.gameObject.layer)) return false;
        Vector3 way = a.transform.position - b.transform.position;
        float reach = (a.size.x + b.size.x) / 2;
        return MathF.Abs(way.x) < reach && MathF.Abs(way.y) < reach;
    }

    static bool IsOn(BoxCollider box) => box.enabled && box.gameObject.activeInHierarchy;
}
