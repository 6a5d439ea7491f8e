using System;
using System.Runtime.CompilerServices;
using Engine;

namespace Morvek.Base;

partial class LogFile
{
    internal static volatile string? _logSignFormated;
    internal static volatile StrongBox<LogSign>? _logSign;
    [ThreadStatic] internal static LogTitle? _curLogTitle;

    /// <summary>Labels in front of the fields of a title; a field without a label stands in brackets of its own.</summary>
    internal static class TitleFieldNames
    {
        public static volatile string? version, owner, desc;
    }

    /// <summary>Writes what stands before the message. A name with "@" becomes a tag, and the entry goes to the default file.</summary>
    static LogEntry BeginEntry(ref string? groupName)
    {
        var entry = new LogEntry();
        ref readonly LogTitle title = ref Nullable.GetValueRefOrDefaultRef(ref _curLogTitle);
        if (!string.IsNullOrEmpty(title.type)) AppendTitle(ref entry.Text, title);
        if (groupName is ['@', _, ..])
        {
            if (title.type != groupName)
            {
                entry.Text.Append("["u8);
                entry.Text.Append(groupName.AsSpan(1));
                entry.Text.Append("] "u8);
            }
            groupName = null;
        }
        if (title.color != ColorIndex.Default) entry.Text.Append(ColorHelper.GetColorHTML(title.color));
        return entry;
    }

    static void AppendTitle(ref Utf8TextBuilder text, in LogTitle title)
    {
        string label = title.type![0] == '@' ? title.type[1..] : title.type;
        bool isLink = !string.IsNullOrEmpty(title.userdata);
        if (isLink) text.AppendFormat("<a type=\"{0}\" userdata=\"{1}\">", label == "" ? "@" : label, title.userdata);
        else if (label != "") text.AppendFormat("[{0}]", label);
        bool hasFields = !string.IsNullOrEmpty(title.owner) || !string.IsNullOrEmpty(title.version) || !string.IsNullOrEmpty(title.desc);
        if (hasFields) AppendFields(ref text, title);
        if (isLink) text.Append("</a>");
        text.Append(hasFields ? Environment.NewLine : " ");
    }

    static void AppendFields(ref Utf8TextBuilder text, in LogTitle title)
    {
        string? owner = title.owner;
        if (owner == "&" && CurrentSign is { location.Length: > 0 } sign) owner = sign.location;
        bool isLabelled = false;
        text.Append("{"u8);
        AppendField(ref text, owner, TitleFieldNames.owner, "<{1}>", "{0}{1}", ref isLabelled);
        AppendField(ref text, title.version, TitleFieldNames.version, "({1})", "{0}{1}", ref isLabelled);
        AppendField(ref text, title.desc, TitleFieldNames.desc, "\"{1}\"", "{0}[ {1} ]", ref isLabelled);
        text.Append("}"u8);
    }

    static void AppendField(ref Utf8TextBuilder text, string? value, string? label, string bare, string labelled, ref bool follows)
    {
        if (string.IsNullOrEmpty(value)) return;
        bool hasLabel = !string.IsNullOrEmpty(label);
        if (hasLabel && follows) text.Append(" | ");
        text.AppendFormat(hasLabel ? labelled : bare, label, value);
        follows |= hasLabel;
    }

    /// <summary>The facts of the sign, unless a ready text takes their place.</summary>
    static LogSign? CurrentSign =>
        string.IsNullOrEmpty(_logSignFormated) && _logSign is { Value.platform.Length: > 0 } sign ? sign.Value : null;

    /// <summary>Writes what stands after the message.</summary>
    static void AppendSign(ref Utf8TextBuilder text)
    {
        if (_curLogTitle is { color: not ColorIndex.Default }) text.Append(ColorHelper.ClosingTag);
        if (_logSignFormated is { Length: > 0 } ready) text.AppendFormat("{0}{0}{1}{0}", Environment.NewLine, ready);
        else if (CurrentSign is { } sign)
        {
            text.AppendFormat("{0}{0}sign = {{\n", Environment.NewLine);
            AppendFact(ref text, "platform", sign.platform);
            AppendFact(ref text, "version", sign.version);
            AppendFact(ref text, "location", sign.location);
            AppendFact(ref text, "uuid", sign.uuid);
            text.AppendFormat("}}{0}", Environment.NewLine);
        }
    }

    static void AppendFact(ref Utf8TextBuilder text, string name, string? value)
    {
        if (!string.IsNullOrEmpty(value)) text.AppendFormat("    {0} = \"{1}\"\n", name, value);
    }
}
