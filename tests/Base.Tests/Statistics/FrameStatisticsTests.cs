/*
 * Checks a frame rate counter and two averaging buffers with numbers that can be worked out by
 * hand. The counter is fed finished windows directly, and the buffers are filled beyond their size
 * to see that the oldest samples go.
 */
using System.Linq;
using Morvek.Base;

public class FrameStatisticsTests
{
    [Fact]
    public void Rate_is_measured_over_windows_and_smoothed()
    {
        TestHost.Get();
        var counter = new FPSCounter();
        // 3 frames in 0.05 make 60. The average moves three quarters of the way to the new rate:
        // from 52.5 to 60 that gives 58.125. A window of no length leaves the rate as it was.
        counter.FinishWindow(3, 0.05f);
        Assert.Equal((60, 52.5f), (counter.fps, counter.avgFps));
        counter.FinishWindow(3, 0.05f);
        Assert.Equal(58.125f, counter.avgFps);
        counter.FinishWindow(3, 0);
        Assert.Equal(60, counter.fps);
        counter.FinishWindow(3, 5);
        Assert.Equal(0.9f, counter.fps, 0.0001f);
    }

    [Theory]
    [InlineData(0, 16)]
    [InlineData(1, 1)]
    [InlineData(3, 4)]
    [InlineData(17, 32)]
    public void Smoother_averages_the_latest_samples(int requested, int kept)
    {
        var smoother = new FrameTimeSmoother(requested);
        Assert.Equal(0, smoother.Get());
        Assert.Equal(1, smoother.Add(1).Get());
        // The size is rounded up to a power of two, with 16 for a request of 0. For 4 kept samples
        // the loop adds 0 to 5, which leaves 2 to 5 and an average of 3.5.
        for (int i = 0; i < kept + 2; i++) smoother.Add(i);
        Assert.Equal((float)Enumerable.Range(2, kept).Average(), smoother.Get());
        smoother.Clear();
        Assert.Equal(7, smoother.Add(7).Get());
    }

    [Fact]
    public void Small_smoother_keeps_five_samples()
    {
        SFrameTimeSmoother smoother = default;
        Assert.Equal(0, smoother.Sum());
        // Of 1 to 7 the last five remain: 3 + 4 + 5 + 6 + 7 = 25.
        for (int i = 1; i <= 7; i++) smoother.Add(i);
        Assert.Equal((5, 25f), (smoother.Count, smoother.Sum()));
        smoother.Clear();
        smoother.Add(9);
        Assert.Equal((1, 9f), (smoother.Count, smoother.Sum()));
    }
}
