using System;

namespace Morvek.Base;

public static partial class DeviceRankInfo
{
    /// <summary>How many letters must change to make one name of another; capitals of A to Z do not count.</summary>
    public static class LevenshteinDistance
    {
        public static int Levenshtein_Distance(string str1, string str2)
        {
            int[] above = new int[str2.Length + 1], row = new int[str2.Length + 1];
            for (int j = 0; j < above.Length; j++) above[j] = j;
            for (int i = 1; i <= str1.Length; i++)
            {
                row[0] = i;
                for (int j = 1; j <= str2.Length; j++)
                {
                    int change = ToLower(str1[i - 1]) == ToLower(str2[j - 1]) ? 0 : 1;
                    row[j] = LowerOfThree(above[j] + 1, row[j - 1] + 1, above[j - 1] + change);
                }
                (above, row) = (row, above);
            }
            return above[str2.Length];
        }

        /// <summary>1 for equal names, 0 for those that have nothing in common.</summary>
        public static double LevenshteinDistancePercent(string str1, string str2)
        {
            int longest = Math.Max(str1.Length, str2.Length);
            return longest == 0 ? 1 : 1 - (double)Levenshtein_Distance(str1, str2) / longest;
        }

        public static char ToLower(char chr) => char.IsAsciiLetterUpper(chr) ? (char)(chr | 0x20) : chr;
        public static int LowerOfThree(int a, int b, int c) => Math.Min(Math.Min(a, b), c);
    }
}
