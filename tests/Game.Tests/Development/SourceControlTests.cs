/*
 * Tests how EditorSVNHelper builds its command lines and finds an author in a log. Install writes
 * a small shell script named svn and puts its folder first in PATH, so the helper starts the
 * script, which notes its arguments and then prints or does what the test wants. PATH belongs to
 * the whole process, so Dispose restores it.
 */
using System;
using System.IO;

namespace PlumeGame.Tests.Development;

/// <summary>With a program in the place of the real one that says what it was asked, and then a log.</summary>
public sealed class SourceControlTests : IDisposable
{
    readonly string _folder = Directory.CreateTempSubdirectory("source-control-").FullName, _path = Environment.GetEnvironmentVariable("PATH")!;

    public SourceControlTests() => TestHost.Get();

    public void Dispose()
    {
        Environment.SetEnvironmentVariable("PATH", _path);
        Directory.Delete(_folder, true);
    }

    void Install(string script)
    {
        string program = _folder + "/svn";
        File.WriteAllText(program, $"#!/bin/sh\necho \"$*\" >> {_folder}/asked\n{script}\n");
        if (!OperatingSystem.IsWindows()) File.SetUnixFileMode(program, UnixFileMode.UserRead | UnixFileMode.UserExecute);
        Environment.SetEnvironmentVariable("PATH", $"{_folder}:{_path}");
    }

    /// <summary>
    /// Subversion reads what follows the last @ as a revision, so a name with an @ gets another one
    /// at its end. Quotes are escaped, and a final backslash is doubled so that it does not swallow
    /// the closing quote.
    /// </summary>
    [Theory]
    [InlineData("a.png", "-l 4", "log \"a.png\" -l 4")]
    [InlineData("hero@2x.png", "", "log \"hero@2x.png@\"")]
    [InlineData("a\" --config-dir \"b\\", "", "log \"a\\\" --config-dir \\\"b\\\\\"")]
    public void A_path_stays_one_argument(string path, string args, string line) => Assert.Equal(line, EditorSVNHelper.SVN_CMD("log", path, args));

    [Fact]
    public void The_latest_author_is_looked_for_further_and_further_back()
    {
        Install("printf 'r12 | wren | 2024-05-01 10:00:00 +0200 (Wed) | 2 lines\\n\\nA text\\nr11 | robin | 2024-04-30 | 1 line\\n'");
        Assert.Equal("wren", EditorSVNHelper.GetAuthorFromSVNLog("a b.png", SVNUsers.Flags.ART, 20_000, "nobody"));
        // The limit doubles from 4 to 64 before the search settles for wren, the newest name in
        // the log.
        Assert.Equal(
            ["log a b.png -l 4", "log a b.png -l 8", "log a b.png -l 16", "log a b.png -l 32", "log a b.png -l 64"], File.ReadAllLines(_folder + "/asked"));
    }

    /// <summary>
    /// The second script outlasts the limit of 500. With exec the sleep takes the place of the
    /// shell, so no child process is left behind when it is ended.
    /// </summary>
    [Theory]
    [InlineData("echo 'r12 | (no author)'")]
    [InlineData("exec sleep 60")]
    public void Without_an_author_there_is_the_fallback(string script)
    {
        Install(script);
        Assert.Equal("nobody", EditorSVNHelper.GetAuthorFromSVNLog("a.png", SVNUsers.Flags.ART, 500, "nobody"));
    }
}
