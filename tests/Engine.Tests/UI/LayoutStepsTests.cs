/*
 * Applies random changes to five nested rectangles and to a model of each, then checks that their
 * places and rects agree. Play builds both trees alike, Take makes each change on a RectTransform
 * and on its Box, and one UiLayout.Update follows the last step. A Box stores only what was set
 * and works out size and place through its parents at each reading, so it holds nothing that could
 * be out of date.
 */
using System.Collections.Generic;

namespace Engine.Tests;

/// <summary>Random changes to rectangles in rectangles, several in each frame, against a model that works out every place anew.</summary>
public class LayoutStepsTests
{
    enum Act { AnchorMin, AnchorMax, Pivot, Anchored, Size, OffsetMin, OffsetMax, Local, World, MoveBelow, PutBelow }

    readonly record struct Step(Act Act, int Target, int X, int Y)
    {
        public override string ToString() => $"{Act} {Target} {X} {Y}";
    }

    /// <summary>
    /// A step's X, from 0 to 4, also serves as the index of a box, so there must be at least five.
    /// </summary>
    const int Count = 5;

    sealed class Box(Box? parent)
    {
        internal Box? Parent = parent;
        internal Vector2 Min = Vector2.one / 2, Max = Vector2.one / 2, Pivot = Vector2.one / 2, Anchored, SizeDelta = new(100, 100);

        /// <summary>
        /// The anchors' share of the parent plus SizeDelta: in a parent 400 wide, anchors 0.25 and
        /// 0.75 and a SizeDelta of 100 give 300. With Max below Min the share is negative.
        /// </summary>
        Vector2 Size => (Parent is null ? Vector2.zero : Vector2.Scale(Parent.Size, Max - Min)) + SizeDelta;
        internal Rect Rect => new(-Vector2.Scale(Size, Pivot), Size);
        /// <summary>
        /// Measured from the parent's pivot. With a parent 400 wide, its pivot 0.5, anchors 0.25
        /// and 0.75 and an own pivot of 0, it is -200 + 400 * 0.25 = -100.
        /// </summary>
        internal Vector2 Anchor => Parent is null ? Vector2.zero : Parent.Rect.position + Vector2.Scale(Parent.Size, Min + Vector2.Scale(Max - Min, Pivot));
        internal Vector2 Place => (Parent is null ? Vector2.zero : Parent.Place) + Anchor + Anchored;
        internal Vector2 Below => -Vector2.Scale(SizeDelta, Pivot) + Anchored;
        internal Vector2 Above => Below + SizeDelta;

        /// <summary>
        /// Undoes Below and Above: edges -50 and 100 with pivot 0.5 give a size of 150 and Anchored
        /// 25, and Below is -75 + 25 = -50 again.
        /// </summary>
        internal void SetEdges(Vector2 below, Vector2 above) => (SizeDelta, Anchored) = (above - below, below + Vector2.Scale(above - below, Pivot));
        internal void SetPlace(Vector2 place) => Anchored = place - (Parent is null ? Vector2.zero : Parent.Place) - Anchor;
        internal bool IsIn(Box other) => this == other || (Parent is not null && Parent.IsIn(other));
    }

    [Fact]
    public void Rectangles_lie_where_one_change_after_the_other_puts_them() =>
        RandomSteps.Check(400, 30, static random => new Step((Act)random.Next(11), random.Next(Count), random.Next(5), random.Next(5)), Play);

    static string? Play(IReadOnlyList<Step> steps)
    {
        using var stage = new Stage();
        var canvas = stage.Add<Canvas>();
        canvas.renderMode = CanvasRenderMode.World;
        (canvas.transform.position, ((RectTransform)canvas.transform).sizeDelta) = (default, new Vector2(400, 400));
        var around = new Box(null) { SizeDelta = new Vector2(400, 400) };
        var seen = new RectTransform[Count];
        var boxes = new Box[Count];
        for (int i = 0; i < Count; i++)
        {
            // Boxes 1 and 2 start inside 0, and 3 and 4 inside 1.
            seen[i] = UiStage.Add<Image>(i == 0 ? canvas.transform : seen[(i - 1) / 2], $"{i}", new Vector2(100, 100)).rectTransform;
            boxes[i] = new Box(i == 0 ? around : boxes[(i - 1) / 2]);
        }
        foreach (Step step in steps) Take(step, seen, boxes);
        UiLayout.Update();
        for (int i = 0; i < Count; i++)
        {
            Vector2 place = seen[i].position;
            if ((place - boxes[i].Place).magnitude > 0.01f || seen[i].rect != boxes[i].Rect)
                return $"{i} is {seen[i].rect} at {place} instead of {boxes[i].Rect} at {boxes[i].Place}";
        }
        return null;
    }

    static void Take(Step step, RectTransform[] seen, Box[] boxes)
    {
        (RectTransform rect, Box box) = (seen[step.Target], boxes[step.Target]);
        // X from 0 to 4 becomes a share from 0 to 1 or a place from -100 to 100. The old place is
        // read here, since it depends on the parent, which may change below.
        Vector2 share = new(step.X / 4f, step.Y / 4f), place = new((step.X - 2) * 50, (step.Y - 2) * 50), before = box.Place;
        switch (step.Act)
        {
            case Act.AnchorMin: rect.anchorMin = box.Min = share; break;
            case Act.AnchorMax: rect.anchorMax = box.Max = share; break;
            case Act.Pivot: rect.pivot = box.Pivot = share; break;
            case Act.Anchored: rect.anchoredPosition = box.Anchored = place; break;
            case Act.Size: rect.sizeDelta = box.SizeDelta = place + new Vector2(150, 150); break;
            case Act.OffsetMin:
                rect.offsetMin = place;
                box.SetEdges(place, box.Above);
                break;
            case Act.OffsetMax:
                rect.offsetMax = place;
                box.SetEdges(box.Below, place);
                break;
            case Act.Local:
                rect.localPosition = place;
                box.Anchored = place - box.Anchor;
                break;
            case Act.World:
                rect.position = place;
                box.SetPlace(place);
                break;
            // A box goes neither into itself nor into one of its descendants, which would close a
            // ring and let Place and IsIn run without end. The step then does nothing.
            case Act.MoveBelow or Act.PutBelow when !boxes[step.X].IsIn(box) && box.Parent != boxes[step.X]:
                rect.SetParent(seen[step.X], keepWorld: step.Act == Act.MoveBelow);
                box.Parent = boxes[step.X];
                // MoveBelow keeps the place and so needs another Anchored; PutBelow keeps Anchored
                // and lets the place change.
                if (step.Act == Act.MoveBelow) box.SetPlace(before);
                break;
        }
    }
}
