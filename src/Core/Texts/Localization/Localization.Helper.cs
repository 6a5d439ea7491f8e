/*
 * Converts a set of languages between an int mask, lists and a tag joined by a separator. The mask
 * is the hub: lists and tags are folded into it with a bitwise or, and the private Convert expands
 * it again into lists, from which the tag is written. The mask keeps neither order nor repeats, so
 * a round trip yields the languages in ascending order, each once.
 */
using System;
using System.Collections.Generic;
using System.Numerics;
using System.Text;
using Morvek.Base;

namespace Morvek.Localization;

public static partial class Localization
{
    /// <summary>A set of languages as a mask, a list, or a tag such as "zh-en".</summary>
    public static class Helper
    {
        /// <summary>
        /// A language of value n owns bit n - 1, so value 3 gives 1 &lt;&lt; 2 = 4. The shift count
        /// is taken modulo 32, so only the values 1 to 32 have a bit of their own.
        /// </summary>
        public static int ConvertLanguageToMask(Language language) => language == Language.NotSet ? 0 : 1 << ((int)language - 1);

        public static int ConvertLanguageListToMask(List<Language>? list)
        {
            int mask = 0;
            if (list == null) return mask;
            foreach (Language language in list)
            {
                if (language > Language.NotSet) mask |= ConvertLanguageToMask(language);
            }
            return mask;
        }

        public static string ConvertLanguageMaskToTag(int mask, char sep = LanguagesTagSeparator)
        {
            StringBuilder? text = StringBuilderPool.Alloc();
            try
            {
                foreach (Language language in ConvertLanguageMaskToList(mask))
                {
                    if (text.Length > 0) text.Append(sep);
                    text.Append(EnumInt32<Language>.ToString(language));
                }
                return text.ToString();
            }
            finally
            {
                // ToString has copied the text by now, so the builder can go back to the pool.
                StringBuilderPool.Free(ref text);
            }
        }

        public static int ConvertLanguageTagToMask(string? tag)
        {
            int mask = 0;
            foreach (string part in (tag ?? "").Split(LanguagesTagSeparator))
            {
                // Parts that name no language are skipped without notice.
                if (EnumInt32<Language>.TryParse(part.Trim(), out Language language, StringComparison.Ordinal)) mask |= ConvertLanguageToMask(language);
            }
            return mask;
        }

        public static List<Language> ConvertLanguageMaskToList(int mask) => Convert(mask, language => language);
        public static List<string> ConvertLanguageMaskToNameList(int mask) => Convert(mask, EnumInt32<Language>.ToString);
        public static List<int> ConvertLanguageMaskToIntList(int mask) => Convert(mask, language => (int)language);

        /// <summary>The lowest language of the mask.</summary>
        public static Language ConvertMaskToLanguage(int mask) => mask == 0 ? Language.NotSet : (Language)(BitOperations.TrailingZeroCount(mask) + 1);

        static List<T> Convert<T>(int mask, Func<Language, T> convert)
        {
            var list = new List<T>();
            // The step clears the lowest set bit: mask 5 gives language 1, leaves 4, gives
            // language 3 and ends. As uint, bit 31 counts like the others.
            for (uint rest = (uint)mask; rest != 0; rest &= rest - 1) list.Add(convert((Language)(BitOperations.TrailingZeroCount(rest) + 1)));
            return list;
        }
    }
}
