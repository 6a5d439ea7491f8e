using Morvek.Base;
using Morvek.Core;

namespace PlumeGame;

/// <summary>The game's own tags, on those that the project leaves free.</summary>
public static class UserTags
{
    public const string Untagged = "Untagged";

    /// <summary>Index 0 stands for "no tag".</summary>
    static readonly string[] s_userTags = ["None", "A", "B", "C", "D", "E", "F", "G"];

    static UserTags() => Reset();

    public static void Setup() => ULogFile.Shared.instance.Log("UserTags Setup.");

    public static void Reset()
    {
        DynamicTags.Clear();
        DynamicTags.RegisterCustomBuiltinTags(typeof(Tags.TagName), typeof(Tags), "TAG_CUSTOM");
        foreach (string tag in s_userTags[1..]) DynamicTags.RemapUserTag(tag);
        DynamicTags.Dump();
    }
}
