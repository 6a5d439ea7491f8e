/*
 * Checks seeded random numbers and gradient noise by sampling them many times, testing
 * repeatability, range and smoothness. The generator is shared static state, so a sequence can be
 * repeated only by seeding straight before drawing it.
 */
using System.Linq;

namespace Engine.Tests;

public class RandomTests
{
    [Fact]
    public void The_same_seed_gives_the_same_numbers_in_their_ranges()
    {
        float[] first = Draw(7), second = Draw(7), other = Draw(8);
        Assert.Equal(first, second);
        Assert.NotEqual(first, other);
        Assert.All(first, value => Assert.InRange(value, -2f, 3f));
        // An even spread over -2 to 3 has a mean of 0.5, and 2000 draws stray from it by about
        // 0.03.
        Assert.InRange(first.Average(), 0.3f, 0.7f);

        static float[] Draw(int seed)
        {
            Random.Seed(seed);
            return [.. Enumerable.Range(0, 2000).Select(_ => Random.Range(-2f, 3f))];
        }
    }

    [Fact]
    public void Whole_numbers_leave_out_the_upper_end_also_over_the_whole_range()
    {
        Assert.Equal([3, 4, 5], Enumerable.Range(0, 200).Select(_ => Random.Range(3, 6)).Distinct().Order());
        Assert.Equal(3, Random.Range(3, 3));
        // This span exceeds what an int can hold, so a width computed as int would overflow.
        Assert.Contains(Enumerable.Range(0, 50).Select(_ => Random.Range(int.MinValue, int.MaxValue)), value => value < 0);
        Assert.Equal(1, Random.unitVector.magnitude, 1e-5f);
    }

    [Fact]
    public void Noise_is_smooth_and_stays_between_zero_and_one()
    {
        float least = 1, most = 0;
        for (float x = -20; x < 20; x += 0.05f)
        {
            float value = Noise.Gradient(x, x * 0.7f);
            Assert.Equal(value, Noise.Gradient(x + 0.001f, x * 0.7f), 0.01f);
            (least, most) = (System.Math.Min(least, value), System.Math.Max(most, value));
        }
        Assert.InRange(least, 0, 0.3f);
        Assert.InRange(most, 0.7f, 1);
    }
}
