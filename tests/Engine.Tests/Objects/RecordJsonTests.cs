/*
 * Writes a data asset as JSON and reads it back, comparing the exact text and then the values.
 * Manifest and File hold the numbers and field kinds that are easily lost on the way, and the hook
 * of Manifest links its files to it after reading.
 */
using System;
using System.Collections.Generic;

namespace Engine.Tests.Objects;

public sealed class RecordJsonTests
{
    [Fact]
    public void Records_keep_order_and_exact_numbers_and_their_hooks_run()
    {
        var manifest = DataAsset.Create<Manifest>();
        manifest.Size = 9007199254740993;
        manifest.Files.Add(new File { Name = "画\"", Crc = uint.MaxValue, Path = -3 });
        string text = RecordJson.Write(manifest);
        // Fields appear in the order of declaration. NaN, which JSON has no number for, becomes a
        // text, and a null field is written out; the dictionary Map and the internal Owner do not
        // appear.
        Assert.Equal("""{"Version":1,"Size":9007199254740993,"Ratio":"NaN","Files":[{"Name":"画\"","Crc":4294967295,"Path":-3}],"Missing":null}""", text);

        var read = RecordJson.Read<Manifest>(text);
        Assert.Equal((9007199254740993, uint.MaxValue, float.NaN), (read.Size, read.Files[0].Crc, read.Ratio));
        // Owner is not in the text, so only the hook can have set it.
        Assert.Same(read, read.Files[0].Owner);

        // Fields the text does not mention keep their values: Version becomes 2 and Size stays.
        RecordJson.ReadInto("""{"Version": 2}""", read);
        Assert.Equal((2, 9007199254740993), (read.Version, read.Size));
    }

    /// <summary>
    /// Empty text, an array where a record belongs, and text that breaks off before a value.
    /// </summary>
    [Theory]
    [InlineData("")]
    [InlineData("[1]")]
    [InlineData("{\"Version\": ")]
    public void Damaged_text_is_refused(string text) => Assert.Throws<FormatException>(() => RecordJson.Read<Manifest>(text));

    sealed class File
    {
        public string Name = "";
        public uint Crc;
        public short Path;
        internal Manifest? Owner;
    }

    sealed class Manifest : DataAsset
    {
        public int Version = 1;
        public long Size;
        public float Ratio = float.NaN;
        public List<File> Files = [];
        public Dictionary<string, int> Map = [];
        public File? Missing;

        void OnAfterDeserialize() => Files.ForEach(file => file.Owner = this);
    }
}
