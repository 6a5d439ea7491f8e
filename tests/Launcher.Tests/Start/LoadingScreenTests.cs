using Launcher;

namespace Morvek.Tests.Start;

public class LoadingScreenTests
{
    [Fact]
    public void The_bar_creeps_forward_in_smaller_and_smaller_steps()
    {
        float fill = SimpleProgressUI.Creep(0);
        Assert.Equal(float.Epsilon, fill);
        foreach (float next in (float[])[0.25f, 0.484375f, 0.620731f, 0.675287f]) Assert.Equal(next, fill = SimpleProgressUI.Creep(fill), 1e-5f);
        for (int i = 0; i < 100; i++) fill = SimpleProgressUI.Creep(fill);
        Assert.Equal(0.99f, fill);
    }

    [Theory]
    [InlineData("A..\0\0\0\0", "B", "B..\0\0\0\0")]
    [InlineData("A", "B...", "B\0\0\0\0\0\0")]
    [InlineData("A......", "", "......")]
    public void Dots_survive_a_change_of_the_text(string shown, string text, string expected) => Assert.Equal(expected, LoadingText.ReplaceTextWithEnding(shown, text));
}
