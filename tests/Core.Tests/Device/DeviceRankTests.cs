using Morvek.Base;

namespace Morvek.Tests.Device;

public class DeviceRankTests
{
    const string Head = "level,a,b,c\n";

    [Theory]
    // One processor in two rows takes the middle; the weaker of processor and model counts.
    [InlineData(Head + "A,x,Mali-G76,900\nC,y,mali-g76,700", Head + "D,k,vog-al00", null, "D 900")]
    [InlineData(Head + "A,x,Mali-G76,900\nC,y,mali-g76,700", Head + "a,k,vog-al00", null, "B 900")]
    // Too different names, rows that are too short, and whatever stands below an empty line are not taken.
    [InlineData(Head + "A,x,Mali-T600\nA,mali-g77\n\nA,x,Mali-G77,1", Head + "C,k,VOG-AL00", null, "C ")]
    // A table with another head says nothing; without the first table there is no rank.
    [InlineData("rank,a,b,c\nA,x,Mali-G77,900", Head + "C,k,other,vog-al00", null, "C ")]
    [InlineData("", Head + "C,k,vog-al00", null, " ")]
    // A given processor counts in place of the model, without the maker's name in front.
    [InlineData(Head, Head + "D,k,vog-al00\nA+,kirin 990,x", "HiSilicon Kirin 990", "A+ ")]
    [InlineData(Head, Head + "D,k,vog-al00\nA,sm8250 qualcomm,x", "SM8250 Qualcomm", "A ")]
    // A phone whose name says nothing is none of those that have only one name in the table.
    [InlineData(Head + "A,x,Mali-G77,900", Head + "D,k,vog-al00,", null, "A 900", " (X)")]
    public void Two_tables_rank_a_phone(string processors, string devices, string? cpu, string expected, string model = "VOG-AL00 (X)")
    {
        using var files = new DataCopy(("SoCRankList.csv", processors), ("DeviceRankList.csv", devices));
        (string rank, string mark) = DeviceRankInfo.GetDeviceRankWithMark(model, "Mali-G77", cpu);
        Assert.Equal(expected, $"{rank} {mark}");
    }

    [Theory]
    [InlineData("", "abc", 3)]
    [InlineData("Kitten", "sITTING", 3)]
    [InlineData("Ä", "ä", 1)]
    public void Names_differ_by_the_letters_to_change(string one, string other, int expected) =>
        Assert.Equal(expected, DeviceRankInfo.LevenshteinDistance.Levenshtein_Distance(one, other));
}
