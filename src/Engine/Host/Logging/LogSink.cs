using System;
using System.IO;
using System.Text;
using System.Threading;

namespace Engine;

/// <summary>
/// Writes log messages to a file, and warnings and failures to the console too; without a file the console gets them all. Any thread. It ends
/// with the process only, whose exit events log too; so nothing waits in a buffer.
/// </summary>
sealed class LogSink
{
    readonly Lock _lock = new();
    readonly Repeats _repeats = new();
    readonly bool _toConsole;
    readonly StreamWriter? _file;

    internal LogSink(string? path = null, bool toConsole = true)
    {
        _toConsole = toConsole;
        if (string.IsNullOrEmpty(path)) return;
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            // Another game may still be writing to it, and goes on there.
            if (File.Exists(path)) File.Move(path, Path.ChangeExtension(path, $".before{Path.GetExtension(path)}"), true);
            // By default a writer throws at half a character, as a text has that was cut within an emoji, and then at every later message.
            var file = new FileStream(path, FileMode.Create, FileAccess.Write, FileShare.ReadWrite);
            _file = new StreamWriter(file, new UTF8Encoding(false)) { AutoFlush = true };
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            Write(LogType.Warning, $"There is no log file: {failure.Message}", "");
        }
    }

    internal void Write(LogType type, string message, string stackTrace)
    {
        message = RichText.Strip(message);
        lock (_lock)
        {
            if (_toConsole && (_file == null || type != LogType.Log && IsNew(message)))
                Write(type is LogType.Log or LogType.Warning ? Console.Out : Console.Error, type, message, stackTrace);
            if (_file != null) Write(_file, type, message, stackTrace);
        }
    }

    bool IsNew(string message)
    {
        bool isNew = _repeats.MayShow(message, out string note);
        if (note != "") Write(Console.Out, LogType.Log, note, "");
        return isNew;
    }

    static void Write(TextWriter writer, LogType type, string message, string stackTrace)
    {
        try
        {
            if (type != LogType.Log) writer.Write($"{type}: ");
            writer.WriteLine(message);
            if (stackTrace != "") writer.WriteLine(stackTrace.TrimEnd());
        }
        catch (IOException)
        {
            // A closed pipe or a full disk must not fail whoever logs.
        }
    }
}
