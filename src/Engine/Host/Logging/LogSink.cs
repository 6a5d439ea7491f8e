using System;
using System.Collections.Generic;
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
    const int MostRepeats = 5, MostKnown = 500;

    readonly Lock _lock = new();
    /// <summary>How often the console got each warning or failure. One of every frame would push all others out of sight.</summary>
    readonly Dictionary<string, int> _shown = [];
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
        if (_shown.Count > MostKnown) _shown.Clear();
        int count = _shown[message] = _shown.GetValueOrDefault(message) + 1;
        if (count == MostRepeats + 1) Write(Console.Out, LogType.Log, $"From now on only the log file has: {message.Split('\n')[0]}", "");
        return count <= MostRepeats;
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
