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
    static TextBuilder BeginEntry(ref string? groupName)
    {
        var entry = new TextBuilder();
        ref readonly LogTitle title = ref Nullable.GetValueRefOrDefaultRef(ref _curLogTitle);
        if (!string.IsNullOrEmpty(title.type)) AppendTitle(ref entry, title);
        if (groupName is ['@', _, ..])
        {
            if (title.type != groupName) entry.AppendFormat("[{0}] ", groupName[1..]);
            groupName = null;
        }
        if (title.color != ColorIndex.Default) entry.Append(ColorHelper.GetColorHTML(title.color));
        return entry;
    }

    static void AppendTitle(ref TextBuilder entry, in LogTitle title)
    {
        ReadOnlySpan<char> label = title.type![0] == '@' ? title.type.AsSpan(1) : title.type;
        bool isLink = !string.IsNullOrEmpty(title.userdata);
        if (isLink) entry.AppendFormat("<a type=\"{0}\" userdata=\"{1}\">", label.Length == 0 ? "@" : label.ToString(), title.userdata);
        else if (label.Length > 0)
        {
            entry.Append('[');
            entry.Append(label);
            entry.Append(']');
        }
        bool hasFields = !string.IsNullOrEmpty(title.owner) || !string.IsNullOrEmpty(title.version) || !string.IsNullOrEmpty(title.desc);
        if (hasFields) AppendFields(ref entry, title);
        if (isLink) entry.Append("</a>");
        entry.Append(hasFields ? Environment.NewLine : " ");
    }

    static void AppendFields(ref TextBuilder entry, in LogTitle title)
    {
        string? owner = title.owner;
        if (owner == "&" && CurrentSign is { location.Length: > 0 } sign) owner = sign.location;
        bool isLabelled = false;
        entry.Append('{');
        AppendField(ref entry, owner, TitleFieldNames.owner, "<{1}>", "{0}{1}", ref isLabelled);
        AppendField(ref entry, title.version, TitleFieldNames.version, "({1})", "{0}{1}", ref isLabelled);
        AppendField(ref entry, title.desc, TitleFieldNames.desc, "\"{1}\"", "{0}[ {1} ]", ref isLabelled);
        entry.Append('}');
    }

    static void AppendField(ref TextBuilder entry, string? value, string? label, string bare, string labelled, ref bool follows)
    {
        if (string.IsNullOrEmpty(value)) return;
        bool hasLabel = !string.IsNullOrEmpty(label);
        if (hasLabel && follows) entry.Append(" | ");
        entry.AppendFormat(hasLabel ? labelled : bare, label, value);
        follows |= hasLabel;
    }

    /// <summary>The facts of the sign, unless a ready text takes their place.</summary>
    static LogSign? CurrentSign =>
        string.IsNullOrEmpty(_logSignFormated) && _logSign is { Value.platform.Length: > 0 } sign ? sign.Value : null;

    /// <summary>Writes what stands after the message.</summary>
    static void AppendSign(ref TextBuilder entry)
    {
        if (_curLogTitle is { color: not ColorIndex.Default }) entry.Append(ColorHelper.ClosingTag);
        if (_logSignFormated is { Length: > 0 } text) entry.AppendFormat("{0}{0}{1}{0}", Environment.NewLine, text);
        else if (CurrentSign is { } sign)
        {
            entry.AppendFormat("{0}{0}sign = {{\n", Environment.NewLine);
            AppendFact(ref entry, "platform", sign.platform);
            AppendFact(ref entry, "version", sign.version);
            AppendFact(ref entry, "location", sign.location);
            AppendFact(ref entry, "uuid", sign.uuid);
            entry.AppendFormat("}}{0}", Environment.NewLine);
        }
    }

    static void AppendFact(ref TextBuilder entry, string name, string? value)
    {
        if (!string.IsNullOrEmpty(value)) entry.AppendFormat("    {0} = \"{1}\"\n", name, value);
    }
}
