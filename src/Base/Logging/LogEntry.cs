using System;
using System.Runtime.CompilerServices;
using System.Text;
using Engine;

namespace Morvek.Base;

/// <summary>The text of a log entry while it is made, in a buffer of the calling thread, as the bytes that the file gets.</summary>
ref struct LogEntry : IDisposable
{
    /// <summary>The title of what the calling thread logs.</summary>
    [ThreadStatic] public static LogFile.LogTitle? Title;
    /// <summary>Labels in front of the fields of a title; a field without a label stands in brackets of its own.</summary>
    public static volatile string? VersionLabel, OwnerLabel, DescLabel;
    /// <summary>What every entry ends with: a ready text, else these facts.</summary>
    public static volatile string? SignText;
    public static volatile StrongBox<LogFile.LogSign>? Sign;

    static readonly byte[] s_newLine = Encoding.UTF8.GetBytes(Environment.NewLine);

    public Utf8TextBuilder Text;
    readonly int _start;

    /// <summary>An entry that has only time and frame yet.</summary>
    public LogEntry()
    {
        Text = new Utf8TextBuilder();
        Text.Append("<"u8);
        Text.Append(LogTime.Now);
        Text.Append(">: "u8);
        if (LogTime.Frame is >= 0 and int frame)
        {
            Text.Append("(frame:"u8);
            Text.Append(frame);
            Text.Append(")"u8);
        }
        AppendLine();
        _start = Text.Length;
    }

    /// <summary>
    /// An entry with what stands before its message: time, frame and the thread's title. A group's name with "@" becomes a tag, and the entry
    /// goes to the default file.
    /// </summary>
    public static LogEntry Begin(ref string? groupName)
    {
        var entry = new LogEntry();
        ref readonly LogFile.LogTitle title = ref Nullable.GetValueRefOrDefaultRef(ref Title);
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

    /// <summary>The text so far, without time and frame.</summary>
    public readonly string Message => Encoding.UTF8.GetString(Text.Text[_start..]);

    public void AppendLine() => Text.Append(s_newLine.AsSpan());

    /// <summary>Writes what stands after the message: which build it comes from.</summary>
    public void AppendSign()
    {
        if (Title is { color: not ColorIndex.Default }) Text.Append(ColorHelper.ClosingTag);
        if (SignText is { Length: > 0 } ready) Text.AppendFormat("{0}{0}{1}{0}", Environment.NewLine, ready);
        else if (CurrentSign is { } sign)
        {
            Text.AppendFormat("{0}{0}sign = {{\n", Environment.NewLine);
            AppendFact("platform", sign.platform);
            AppendFact("version", sign.version);
            AppendFact("location", sign.location);
            AppendFact("uuid", sign.uuid);
            Text.AppendFormat("}}{0}", Environment.NewLine);
        }
    }

    /// <summary>Ends the text, and leaves a blank line before the next entry.</summary>
    public void End()
    {
        AppendLine();
        AppendLine();
    }

    public override readonly string ToString() => Encoding.UTF8.GetString(Text.Text[..^s_newLine.Length]);

    public void Dispose() => Text.Dispose();

    static void AppendTitle(ref Utf8TextBuilder text, in LogFile.LogTitle title)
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

    static void AppendFields(ref Utf8TextBuilder text, in LogFile.LogTitle title)
    {
        string? owner = title.owner;
        if (owner == "&" && CurrentSign is { location.Length: > 0 } sign) owner = sign.location;
        bool isLabelled = false;
        text.Append("{"u8);
        AppendField(ref text, owner, OwnerLabel, "<{1}>", "{0}{1}", ref isLabelled);
        AppendField(ref text, title.version, VersionLabel, "({1})", "{0}{1}", ref isLabelled);
        AppendField(ref text, title.desc, DescLabel, "\"{1}\"", "{0}[ {1} ]", ref isLabelled);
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
    static LogFile.LogSign? CurrentSign =>
        string.IsNullOrEmpty(SignText) && Sign is { Value.platform.Length: > 0 } sign ? sign.Value : null;

    void AppendFact(string name, string? value)
    {
        if (!string.IsNullOrEmpty(value)) Text.AppendFormat("    {0} = \"{1}\"\n", name, value);
    }
}
