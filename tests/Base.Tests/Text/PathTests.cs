/*
 * Lists how paths are joined, split, standardised and made relative, one case per line of data.
 * The cases cover both kinds of slash, empty and null parts, and folders with or without a slash
 * at the end.
 */
using Morvek.Base;

namespace Morvek.Tests.Text;

public class PathTests
{
    /// <summary>
    /// Null and empty parts are skipped, and a part that begins with a slash drops what came before
    /// it. Backslashes inside a part are kept.
    /// </summary>
    [Theory]
    [InlineData("a", "b", null, "a/b")]
    [InlineData("a/", "b", "", "a/b")]
    [InlineData("a", "/b", "c", "/b/c")]
    [InlineData(null, "b", null, "b")]
    [InlineData("a", null, "c", "a/c")]
    [InlineData("a\\b", "c", null, "a\\b/c")]
    public void Combined(string? path1, string? path2, string? path3, string expected) =>
        Assert.Equal(expected, StringUtils.CombinePath(path1, path2, path3));

    [Fact]
    public void Combined_by_separator()
    {
        // A separator at the end of a part is not doubled, but one at the start of the next is
        // kept and, unlike in CombinePath, discards nothing.
        Assert.Equal("a|b|c", StringUtils.Combine('|', "a|", "b", null, "c"));
        Assert.Equal("x//y", StringUtils.Combine('/', "x", "/y"));
    }

    /// <summary>
    /// The extension begins after the last dot, so "file.tar.gz" keeps "file.tar" as its name. The
    /// folder comes back with forward slashes and one at its end.
    /// </summary>
    [Theory]
    [InlineData("dir\\file.tar.gz", "dir/", "file.tar", "gz")]
    [InlineData("file", "", "file", "")]
    [InlineData("a/b/", "a/b/", "", "")]
    public void Split(string name, string folder, string baseName, string extension)
    {
        StringUtils.SplitFullFilename(name, out string b, out string e, out string f);
        Assert.Equal((folder, baseName, extension), (f, b, e));
    }

    /// <summary>
    /// A slash is added only where none ends the path, and an empty path stays empty. The other
    /// method takes off all slashes at the end, so "/" becomes empty.
    /// </summary>
    [Theory]
    [InlineData("", "", "")]
    [InlineData("x\\y", "x/y/", "x/y")]
    [InlineData("x/y//", "x/y//", "x/y")]
    [InlineData("/", "/", "")]
    public void Standardised(string path, string folder, string withoutSlash) =>
        Assert.Equal((folder, withoutSlash), (StringUtils.StandardisePath(path), StringUtils.StandardisePathWithoutSlash(path)));

    /// <summary>
    /// Whole names are compared, not characters: "data2" does not lie in "data". The last name of
    /// the path counts as a file, so from "a/b/c" to "a/b" the way goes up twice to "a" and then
    /// names "b" again. Without a common first name the path is returned as it is.
    /// </summary>
    [Theory]
    [InlineData("root/data", "root/data/lua/main.lua", "lua/main.lua")]
    [InlineData("root/data/", "root/data/lua/a", "lua/a")]
    [InlineData("root/data", "root/data2/x", "../data2/x")]
    [InlineData("root/data", "root/data", "")]
    [InlineData("a/b/c", "a/b/d/e", "../d/e")]
    [InlineData("a/b", "a/c", "../c")]
    [InlineData("a/b/c", "a/b", "../../b")]
    [InlineData("a\\b", "a/b/c", "c")]
    [InlineData("a/b/", "a/c/d", "../c/d")]
    [InlineData("/a/b/", "/a/c", "../c")]
    [InlineData("/a/b/", "/a/b", "../b")]
    [InlineData("x/y", "z/y", "z/y")]
    [InlineData("", "z/y", "z/y")]
    public void Relative(string folder, string path, string expected) =>
        Assert.Equal(expected, StringUtils.MakeRelativePath(folder, path));
}
