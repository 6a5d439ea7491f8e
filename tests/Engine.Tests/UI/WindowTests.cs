/*
 * Tests a window that closes itself in its own OnEnable, while the manager is still busy opening
 * it.
 */
namespace Engine.Tests;

public class WindowTests
{
    sealed class News : UiWindow
    {
        internal static bool IsEmpty;

        void OnEnable()
        {
            if (IsEmpty && GetComponentInParent<UiWindowManager>() is { } manager) manager.Close(manager["news"]!);
        }
    }

    [Fact]
    public void One_that_closes_itself_while_it_opens_is_closed()
    {
        using var stage = new Stage();
        var manager = stage.Add<UiWindowManager>();
        GameObject template = stage.Add<News>("template").gameObject;
        template.SetActive(false);
        UiWindowId id = manager.Register("news", template);
        // In the middle round Open must return a window that is neither open nor active. The last
        // round shows that the same id opens normally afterwards.
        foreach (bool isEmpty in new[] { false, true, false })
        {
            News.IsEmpty = isEmpty;
            UiWindow window = id.Open()!;
            Assert.Equal((!isEmpty, !isEmpty), (window.isOpen, window.gameObject.activeSelf));
            manager.Close(id);
        }
    }
}
