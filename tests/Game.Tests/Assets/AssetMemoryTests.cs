/*
 * Checks the memory budget and the reader of the profile that the content build writes.
 * ProfileFile.Write makes the bytes, and BinaryProfileRecords finds records in them by path and by
 * number. One test overwrites single bytes, which must end in InvalidDataException or in records
 * that can still be read.
 */
using System.IO;
using Morvek.Core;

namespace Morvek.Tests.Assets;

public class AssetMemoryTests
{
    /// <summary>
    /// The compact budget is about four fifths of the other, 645 to 806, and a device that reports
    /// 0 still gets 116 to 140.
    /// </summary>
    [Theory]
    [InlineData(4096, 2048, true, 645, 787)]
    [InlineData(4096, 2048, false, 806, 983)]
    [InlineData(3000, 700, true, 441, 539)]
    [InlineData(0, 0, true, 116, 140)]
    public void The_budget_is_what_the_device_can_spare(int system, int graphics, bool isCompact, int lower, int upper) =>
        Assert.Equal((lower, upper), AssetMemoryProfilerMethods.GetBudget(system, graphics, isCompact));

    [Fact]
    public void What_the_content_build_measured_is_found_by_path()
    {
        byte[] file = ProfileFile.Write(
            (["Assets", "Art", "hero", ".prefab"], 100, [1]), (["Assets", "Art", "hero", ".mesh.asset"], 50, []), (["x", ".png"], 7, []));
        var records = new BinaryProfileRecords(file);
        int hero = records.Find("Assets/Art/hero.prefab");
        Assert.Equal((100, 1), (records.GetMemorySize(hero), records.GetDependencyCount(hero)));
        // The 1 in the list of the hero is the position of the mesh in the file, counted from 0.
        Assert.Equal("Assets/Art/hero.mesh.asset", records.GetPath(records.GetDependency(hero, 0)));
        Assert.Equal(7, records.GetMemorySize(records.Find("x.png")));
        // A path without its extension or in other case is not found, which gives -1.
        Assert.Equal((-1, -1), (records.Find("Assets/Art/hero"), records.Find("assets/art/hero.prefab")));
    }

    [Fact]
    public void A_damaged_file_is_refused_or_harmless()
    {
        byte[] whole = ProfileFile.Write((["Assets", "a", ".png"], 100, []), (["Assets", "b", ".png"], 50, [0]));
        var random = new System.Random(1);
        for (int i = 0; i < 2000; i++)
        {
            byte[] file = [.. whole];
            file[random.Next(file.Length)] = (byte)random.Next(256);
            try
            {
                // An exception of another type, from here or from the reads below, fails the test.
                var records = new BinaryProfileRecords(file);
                for (int record = 0; record < records.Count; record++)
                {
                    records.GetPath(record);
                    for (int needed = 0; needed < records.GetDependencyCount(record); needed++) records.GetDependency(record, needed);
                }
            }
            catch (InvalidDataException) { }
        }
    }
}
