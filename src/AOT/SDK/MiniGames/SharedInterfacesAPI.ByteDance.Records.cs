/*
 * Holds the data for the ByteDance services: ShareData describes what is shared, with an extra for
 * a video or for pictures, and LaunchOption what came with a launch. Helper reads nested tables:
 * its typed TryGet and both forms of Contains go through the untyped TryGet, which walks the path,
 * so a change there reaches them all.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;
using Morvek.Base;

namespace Morvek.SDK;

partial class SharedInterfacesAPI
{
    partial class ByteDanceAPI
    {
        public class ShareData
        {
            public string? channel, templateId, desc, title, imageUrl, query;
            /// <summary>An <see cref="Extra_Video"/> or an <see cref="Extra_Image"/>.</summary>
            public object? extra;

            /// <summary>Pairs without a name or a value are left out; nothing is escaped.</summary>
            public static string MakeQueryString(KeyValuePair<string?, string?> a, KeyValuePair<string?, string?> b) => MakeQueryString([a, b]);

            /// <summary>
            /// Pairs keep their order, and without a usable one the text is empty: (a, 1), (b,
            /// empty), (c, 3) gives a=1&amp;c=3.
            /// </summary>
            public static string MakeQueryString(KeyValuePair<string?, string?>[] kvPairs) =>
                string.Join('&', kvPairs.Where(static pair => !string.IsNullOrEmpty(pair.Key) && !string.IsNullOrEmpty(pair.Value)).Select(static pair => $"{pair.Key}={pair.Value}"));

            public class Extra_Video
            {
                public bool withVideoId;
                public string? videoPath;
                public string[]? videoTopics;
                public bool createChallenge;
                public string video_title = "";
                public string[]? hashtag_list;
                public string? videoTag, defaultBgm, cutTemplateId;
                public bool abortWhenCutTemplateUnavailable;
            }

            public class Extra_Image(string[] picturePath)
            {
                /// <summary>
                /// Keeps the caller's array itself, so later changes to its elements show here too.
                /// </summary>
                public string[] picturePath = picturePath;
                public string? contentTitle, contentDescription;
                public string[]? hashtag_list;
            }
        }

        public class LaunchOption
        {
            public string? Path;
            public Dictionary<string, string>? Query;
            public string? Scene, SubScene;
            public bool IsSticky;
            public string? ShareTicket, GroupId;
            public Dictionary<string, string>? Extra, RefererInfo;
        }

        /// <summary>Finds values in nested tables by paths such as "a.b".</summary>
        public static class Helper
        {
            public static object? TryGet(Dictionary<string, object>? dict, string? path)
            {
                // Stays null for a null or empty path, as the loop then has no names to walk.
                object? found = null;
                foreach (string name in (path ?? "").Split('.', StringSplitOptions.RemoveEmptyEntries))
                {
                    if (dict == null || !dict.TryGetValue(name, out found)) return null;
                    // Null when the value is no such table, which matters only if another name
                    // follows: where a holds 5, the path a gives 5 and a.b gives null.
                    dict = found as Dictionary<string, object>;
                }
                return found;
            }

            /// <summary>A value of another type is converted, such as a number that was given as a text.</summary>
            public static bool TryGet<T>(Dictionary<string, object>? dict, string? path, out T? value, T? defaultValue)
            {
                value = defaultValue;
                if (TryGet(dict, path) is not { } found) return false;
                try
                {
                    // The invariant culture reads 1.5 alike whatever the language of the device. A
                    // failed conversion throws before the assignment, so value keeps the default.
                    value = found is T same ? same : (T)Convert.ChangeType(found, typeof(T), CultureInfo.InvariantCulture);
                    return true;
                }
                catch (Exception failure) when (failure is InvalidCastException or FormatException or OverflowException)
                {
                    ULogFile.Shared.instance.LogException(failure);
                    return false;
                }
            }

            public static bool Contains(Dictionary<string, object>? dict, string? path) => TryGet(dict, path) != null;
            /// <summary>
            /// Asks for the type as it is stored, without conversion: the text 7 is no int here,
            /// although TryGet would give 7 for it.
            /// </summary>
            public static bool Contains<T>(Dictionary<string, object>? dict, string? path) => TryGet(dict, path) is T;
        }
    }
}
