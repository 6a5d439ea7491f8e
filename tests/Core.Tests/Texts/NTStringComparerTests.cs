/*
 * Checks the two shared string comparers. The one that ignores case is asked through a dictionary,
 * through that dictionary's span lookup and through Compare, and the three answers must agree.
 */
using System;
using System.Collections.Generic;
using Morvek.Core;

namespace Morvek.Tests.Texts;

public class NTStringComparerTests
{
    [Theory]
    [InlineData("Assets/UI/Main.prefab", "assets/ui/MAIN.PREFAB", true)]
    [InlineData("abcdefghijklm", "ABCDEFGHIJKLM", true)]
    [InlineData("abc", "ABC\0whatever stood there", true)]
    [InlineData("", "\0x", true)]
    [InlineData("a@c", "a`c", false)]
    [InlineData("ä", "Ä", false)]
    [InlineData("ab", "abc", false)]
    public void Texts_are_the_same_up_to_their_first_nul_whatever_the_case_of_a_to_Z(string key, string asked, bool isSame)
    {
        Dictionary<string, int> table = new(NTStringComparer.sharedInstance_ignoreCase) { [key] = 1 };
        Assert.Equal(isSame, table.ContainsKey(asked));
        Assert.Equal(isSame, table.GetAlternateLookup<ReadOnlySpan<char>>().ContainsKey(asked));
        Assert.Equal(isSame, NTStringComparer.sharedInstance_ignoreCase.Compare(key, asked) == 0);
        // Only the asked text is cut at its first NUL here, so "ABC\0whatever stood there" counts
        // as "ABC" and differs from "abc" by case alone.
        Assert.Equal(key == asked.Split('\0')[0], NTStringComparer.sharedInstance.Equals(key, asked));
    }
}
