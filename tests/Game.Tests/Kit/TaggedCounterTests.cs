/*
 * Checks TaggedCounter's counts per tag and in total, where an unknown tag reads 0 at 0 and 31 but
 * -1 at 32 and -1.
 */
using Morvek.Core;

namespace PlumeGame.Tests.Kit;

public sealed class TaggedCounterTests
{
    [Theory]
    [InlineData(0, 0)]
    [InlineData(31, 0)]
    [InlineData(32, -1)]
    [InlineData(-1, -1)]
    public void Each_tag_is_counted_for_itself(int tag, int unknown)
    {
        var counter = new TaggedCounter();
        Assert.Equal((unknown, -1), (counter.Get(tag), counter.Remove(tag)));
        Assert.Equal((1, 2, 1), (counter.Add(tag), counter.Add(tag), counter.Add(5)));
        // Two adds of the tag and one of 5 make three, so one remove leaves 2.
        Assert.Equal((1, 2), (counter.Remove(tag), counter.GetTotalCount()));
        Assert.Equal((0, unknown), (counter.Remove(tag), counter.Get(tag)));
        counter.Add(tag);
        counter.ClearAll();
        Assert.Equal((0, unknown, 0), (counter.GetTotalCount(), counter.Get(tag), counter.Get(5)));
    }
}
