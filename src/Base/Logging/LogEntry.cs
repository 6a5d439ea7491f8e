using System;
using System.Text;
using Engine;

namespace Morvek.Base;

/// <summary>An entry while its caller makes it, in one buffer of the thread, as the bytes that the file gets.</summary>
ref struct LogEntry : IDisposable
{
    static readonly byte[] s_newLine = Encoding.UTF8.GetBytes(Environment.NewLine);

    public Utf8TextBuilder Text;
    readonly int _start;

    /// <summary>Begins with time and frame.</summary>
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

    /// <summary>All so far but time and frame.</summary>
    public readonly string Message => Encoding.UTF8.GetString(Text.Text[_start..]);

    public void AppendLine() => Text.Append(s_newLine.AsSpan());

    /// <summary>Ends the text, and leaves a blank line before the next entry.</summary>
    public void End()
    {
        AppendLine();
        AppendLine();
    }

    public override readonly string ToString() => Encoding.UTF8.GetString(Text.Text[..^s_newLine.Length]);

    public void Dispose() => Text.Dispose();
}
