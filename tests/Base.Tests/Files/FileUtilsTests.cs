/*
 * Runs the file helpers against real files below a temporary folder. xUnit builds a new instance
 * for each test case, so the folder is made with the instance and Dispose deletes it with whatever
 * the case left there. Write lays out files, and Tree reads the outcome back as sorted relative
 * paths that a test can compare as a whole. The walks are driven through a Recorder, a TreeDeleter
 * or filter functions, and the tests with symbolic links check where a walk, a copy or a removal
 * stops.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using static Morvek.Base.FileUtils;

public sealed class FileUtilsTests : IDisposable
{
    readonly string _root = Directory.CreateTempSubdirectory("files-").FullName;

    public FileUtilsTests() => TestHost.Get();

    public void Dispose() => Directory.Delete(_root, true);

    /// <summary>
    /// The content is the file's own relative path, so a test can later prove that a file was left
    /// alone. CreateDirectory gets true because the last segment names the file and must not become
    /// a folder itself.
    /// </summary>
    string Write(string path)
    {
        string file = $"{_root}/{path}";
        CreateDirectory(file, true);
        File.WriteAllText(file, path);
        return file;
    }

    /// <summary>Everything below the folder, relative to it.</summary>
    string[] Tree(string folder = "") =>
        [.. from path in Directory.GetFileSystemEntries($"{_root}/{folder}", "*", SearchOption.AllDirectories) orderby path select path[(_root.Length + 1)..]];

    /// <summary>
    /// With null the helper judges by the last segment: "c.txt" passes for a file and gets no
    /// folder, "c" passes for a folder. An explicit value overrules that, so "b.c" with false
    /// becomes a folder. After a trailing slash the file name is empty, which leaves "a/b" whole,
    /// and a backslash separates folders like a slash.
    /// </summary>
    [Theory]
    [InlineData("/a/b/c.txt", null, "a/b")]
    [InlineData("/a/b/c", null, "a/b/c")]
    [InlineData("/a/b/c", true, "a/b")]
    [InlineData("/a/b/", true, "a/b")]
    [InlineData("/a/b.c", false, "a/b.c")]
    [InlineData(@"/a\b", false, "a/b")]
    public void Folders_of_a_path_are_made(string path, bool? isFile, string deepest)
    {
        Assert.True(CreateDirectory(_root + path, isFile));
        // A folder sorts before what it contains ("a", "a/b", "a/b/c"), so the last entry is the
        // deepest one made.
        Assert.Equal(deepest, Tree().Last());
    }

    [Fact]
    public void Path_without_folders_and_one_that_meets_a_file_are_told_apart()
    {
        // A file occupies the place where "taken/x" would need a folder, and that has to come back
        // as false instead of an exception. "save.old" has no folder part, so there is nothing to
        // make and the call counts as a success, unlike an empty or null path.
        Write("taken");
        Assert.True(CreateDirectory("save.old"));
        foreach (string? path in new[] { "", null, $"{_root}/taken/x" }) Assert.False(CreateDirectory(path!));
        Assert.Equal(["taken"], Tree());
    }

    /// <summary>
    /// Answers Continue for everything but the entry called "at", so a null "at" lets the walk run
    /// to its end. The name is noted before the answer is chosen, hence the entry that stops a walk
    /// is still in Seen.
    /// </summary>
    sealed class Recorder(string? at, TreeWalkerCmd answer) : BaseTreeWalker
    {
        internal readonly List<string> Seen = [];

        public override TreeWalkerCmd DoFile(string name) => Note(name);
        public override TreeWalkerCmd DoDirectory(string name) => Note(name);

        TreeWalkerCmd Note(string name)
        {
            Seen.Add(Path.GetFileName(name));
            return Seen[^1] == at ? answer : TreeWalkerCmd.Continue;
        }
    }

    /// <summary>
    /// {0} and {1} stand for the two folders in the order the system lists them. Files of a folder
    /// are told first, then its subfolders, and only then is the last of these entered: "top {0}
    /// {1}", then "two deep" from {1}, then "one" from {0}. Skip leaves out the content of one
    /// folder, Pop drops the rest of the current folder but goes on with those still waiting, and
    /// Exit ends everything.
    /// </summary>
    [Theory]
    [InlineData(null, TreeWalkerCmd.Continue, "top {0} {1} two deep one")]
    [InlineData("{0}", TreeWalkerCmd.Skip, "top {0} {1} two deep")]
    [InlineData("{0}", TreeWalkerCmd.Pop, "top {0}")]
    [InlineData("two", TreeWalkerCmd.Pop, "top {0} {1} two one")]
    [InlineData("two", TreeWalkerCmd.Exit, "top {0} {1} two")]
    public void Walk_goes_through_the_last_subfolder_first_and_obeys_its_walker(string? at, TreeWalkerCmd answer, string expected)
    {
        Directory.CreateDirectory($"{_root}/a");
        Directory.CreateDirectory($"{_root}/b");
        // The system lists folders in an order of its own.
        string[] folders = [.. Directory.GetDirectories(_root).Select(Path.GetFileName)!];
        // The hidden folder is made after the listing above, otherwise it could take one of the
        // two places in "folders". Its file "x" appears in no expected row because the walk
        // ignores hidden directories.
        foreach (string file in new[] { "top", $"{folders[0]}/one", $"{folders[1]}/two", ".hidden/x" }) Write(file);
        Directory.CreateDirectory($"{_root}/{folders[1]}/deep");

        var recorder = new Recorder(at == null ? null : string.Format(at, folders), answer);
        WalkTree(_root, recorder, ignoreHiddenDirectories: true);
        Assert.Equal(string.Format(expected, folders).Split(' '), recorder.Seen);
    }

    [Fact]
    public void What_goes_during_a_walk_stops_nothing()
    {
        foreach (string file in new[] { "a/one", "b/two", "c/three" }) Write(file);
        int met = 0;
        bool RemoveOthers(string folder)
        {
            // The list of folders is there already: the others are gone when the walk comes to them.
            if (met++ == 0) Array.ForEach(Directory.GetDirectories(_root), other => { if (other != folder) Directory.Delete(other, true); });
            return true;
        }
        // Three folders with a file each are listed, and the filter deletes two of them on its
        // first call. The walk still comes to those two, finds nothing and must not throw, which
        // leaves one file.
        Assert.Single(GetFileListEx(_root, null, RemoveOthers, true));

        var deleter = new TreeDeleter();
        WalkTree(_root, deleter, false);
        // One of the folders the walk has collected is removed behind the deleter's back. Dispose
        // has to take that as done: both lists end up empty and no error is counted.
        Directory.Delete(deleter.dirList[0], true);
        deleter.Dispose();
        Assert.Equal((0, 0, 0), (deleter.error, deleter.fileList.Count, deleter.dirList.Count));
    }

    /// <summary>Two of them used to double the list at each level.</summary>
    [Fact]
    public void Links_that_lead_back_end_no_walk()
    {
        Write("tree/a/one");
        Write("aside/two");
        // A relative target is resolved from the folder that holds the link, so "self" is the tree
        // itself and "../../tree" leads from tree/a back to its top. The last two links form a
        // loop through a folder outside the tree. Links are followed, yet each real file may turn
        // up once only.
        Directory.CreateSymbolicLink($"{_root}/tree/self", ".");
        Directory.CreateSymbolicLink($"{_root}/tree/a/up", "../../tree");
        Directory.CreateSymbolicLink($"{_root}/tree/aside", $"{_root}/aside");
        Directory.CreateSymbolicLink($"{_root}/aside/tree", "../tree");
        Assert.Equal([$"{_root}/tree/a/one", $"{_root}/tree/aside/two"], GetFileList($"{_root}/tree", null, true).Order());

        Assert.True(CopyDirectory($"{_root}/tree", $"{_root}/copy", true));
        Assert.Equal([$"{_root}/copy/a/one", $"{_root}/copy/aside/two"], GetFileList($"{_root}/copy", null, true).Order());
    }

    [Fact]
    public void Lists_hold_what_the_filters_accept()
    {
        foreach (string file in new[] { "a.txt", "b.bin", "sub/c.txt", "other/d.txt", ".hidden/e.txt" }) Write(file);
        static bool IsText(string file) => file.EndsWith(".txt");
        bool IsSub(string folder) => folder == $"{_root}/sub";
        Assert.Equal([$"{_root}/a.txt", $"{_root}/b.bin"], GetFileList(_root, null, false).Order());
        Assert.Equal([$"{_root}/a.txt", $"{_root}/other/d.txt", $"{_root}/sub/c.txt"], GetFileList(_root, IsText, true).Order());
        // The folder filter applies to subfolders and not to the start folder, so a.txt is listed
        // although the root is not "sub". The file in the hidden folder is missing from the
        // recursive lists above, too.
        Assert.Equal([$"{_root}/a.txt", $"{_root}/sub/c.txt"], GetFileListEx(_root, IsText, IsSub, true).Order());
        Assert.Equal([$"{_root}/sub"], GetDirectoryList(_root, IsSub, true));
        Assert.Empty(GetFileList(null, null, true));
        Assert.Empty(GetFileList($"{_root}/missing", null, true));
    }

    [Fact]
    public void Removed_tree_takes_its_links_along_but_not_what_they_lead_to()
    {
        string kept = Write("kept/file");
        Write("tree/a/b");
        Write("tree/.hidden/c");
        Directory.CreateSymbolicLink($"{_root}/tree/link", $"{_root}/kept");
        Directory.CreateSymbolicLink($"{_root}/tree/broken", $"{_root}/missing");
        Directory.CreateSymbolicLink($"{_root}/start", $"{_root}/kept");

        Assert.True(RemoveTree($"{_root}/tree", false));
        Assert.False(RemoveTree($"{_root}/tree", true));
        // With a slash at its end the path would lead through the link into "kept". The tree
        // compared below shows that the link went and the folder behind it stayed.
        Assert.False(RemoveTree($"{_root}/start/", true));
        Assert.Equal(["kept", "kept/file"], Tree());
        Assert.Equal("kept/file", File.ReadAllText(kept));
    }

    [Fact]
    public void Copy_never_replaces_a_file()
    {
        Write("from/a");
        Write("from/sub/b");
        // The target lies inside the source. Three entries and no "backup/backup" show that the
        // copy does not take itself in.
        Assert.True(CopyDirectory($"{_root}/from", $"{_root}/from/backup", true));
        Assert.Equal(["from/backup/a", "from/backup/sub", "from/backup/sub/b"], Tree("from/backup"));
        // This text differs from that of from/a, so an overwritten file would be noticed below.
        File.WriteAllText($"{_root}/from/backup/a", "newer");
        Assert.Throws<IOException>(() => CopyDirectory($"{_root}/from", $"{_root}/from/backup", false));
        Assert.Equal("newer", File.ReadAllText($"{_root}/from/backup/a"));
        Assert.Equal(3, Tree("from/backup").Length);
        Assert.False(CopyDirectory($"{_root}/missing", $"{_root}/x", true));
    }

    [Fact]
    public void Two_games_may_write_the_same_file_at_once()
    {
        string file = $"{_root}/file";
        // The callback gets a path of its own to write to, and its file takes the final place once
        // the callback returns. Nesting the calls gives two overlapping writers without threads:
        // the inner one ends first and "second" is visible, then the outer one replaces it with
        // "first". The final tree shows that no working file stays behind.
        MakeFile(file, true, first =>
        {
            File.WriteAllText(first, "first");
            MakeFile(file, true, second => File.WriteAllText(second, "second"));
            Assert.Equal("second", File.ReadAllText(file));
        });
        Assert.Equal("first", File.ReadAllText(file));
        Assert.Equal(["file"], Tree());
    }

    [Fact]
    public void File_loads_are_announced_unless_that_is_switched_off()
    {
        var loaded = new List<string>();
        Action<string> failing = static _ => throw new InvalidOperationException("listener"), reading = static file => SendFileLoadEvent(file + "'s log");
        // One listener throws and another sends an event from within an event. Neither may keep
        // the last listener from hearing "told", and the nested "told's log" must not reach it.
        onFileLoad += failing + reading + loaded.Add;
        DisableFileLoadEvent(true);
        DisableFileLoadEvent(true);
        // Switching off is counted: after two calls with true, one with false leaves the count at
        // one, so "silent" is not announced. The second false brings it to zero.
        DisableFileLoadEvent(false);
        SendFileLoadEvent("silent");
        DisableFileLoadEvent(false);
        SendFileLoadEvent("told");
        onFileLoad -= failing + reading + loaded.Add;
        Assert.Equal(["told"], loaded);
    }
}
