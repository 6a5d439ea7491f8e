/*
 * Checks UI rectangles and drawing order on a stage that is made and disposed of within the test.
 * One test compares a stretched child with positions worked out by hand, the other reads the order
 * of the graphics and then the vertices left after masking.
 */
namespace Engine.Tests;

public class LayoutTests
{
    [Fact]
    public void Edges_keep_their_distance_from_the_parents_and_follow_a_resize_at_once()
    {
        using var stage = new Stage();
        var canvas = stage.Add<Canvas>();
        Image panel = UiStage.Add<Image>(canvas.transform, "panel", new Vector2(400, 200));
        RectTransform bar = UiStage.Add<Image>(panel.transform, "bar", default).rectTransform;
        (bar.anchorMin, bar.anchorMax) = (new Vector2(0, 0), new Vector2(1, 0));
        (bar.offsetMin, bar.offsetMax) = (new Vector2(10, 5), new Vector2(-10, 25));
        // The panel's centre is (640, 360). The bar is 400 - 10 - 10 = 380 wide and 25 - 5 = 20
        // high, and its middle lies 15 above the panel's lower edge at 260.
        Assert.Equal((new Vector2(380, 20), new Vector3(640, 360 - 100 + 15, 0)), (bar.rect.size, bar.position));

        panel.rectTransform.sizeDelta = new Vector2(600, 100);
        Assert.Equal((new Vector2(580, 20), new Vector3(640, 360 - 50 + 15, 0)), (bar.rect.size, bar.position));

        // A move shifts both offsets by 7, to 17 and -3, and the resize that follows must keep
        // them.
        bar.localPosition += Vector3.right * 7;
        panel.rectTransform.sizeDelta = new Vector2(400, 100);
        Assert.Equal((17f, -3f), (bar.offsetMin.x, bar.offsetMax.x));
    }

    [Fact]
    public void Children_lie_on_top_and_a_mask_cuts_them()
    {
        using var stage = new Stage();
        var canvas = stage.Add<Canvas>();
        Image below = UiStage.Add<Image>(canvas.transform, "below", new Vector2(100, 100));
        Image window = UiStage.Add<Image>(canvas.transform, "window", new Vector2(50, 50));
        window.gameObject.AddComponent<RectMask>();
        Image inside = UiStage.Add<Image>(window.transform, "inside", new Vector2(100, 10), new Vector2(25, 0));
        Assert.Equal([below, window, inside], GraphicRegistry.GetGraphics(canvas));
        below.transform.SetAsLastSibling();
        Assert.Equal([window, inside, below], GraphicRegistry.GetGraphics(canvas));

        GeometryVertex[] drawn = UiStage.Draw(canvas);
        // "inside" reaches from 615 to 715 and the window ends at 665, so half of it stays and its
        // uv stops at 0.5. It is the second quad, hence vertices 4 and 6.
        Assert.Equal((new Vector3(615, 355, 0), new Vector3(665, 365, 0)), (drawn[4].position, drawn[6].position));
        Assert.Equal((0f, 0.5f), (drawn[4].uv.x, drawn[6].uv.x));
    }
}
