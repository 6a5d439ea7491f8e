using System;
using System.IO;
using System.Text;
using Microsoft.Win32.SafeHandles;

namespace Morvek.Base;

/// <summary>One log file, and the entries that wait for it. Only for whoever holds the lock of the <see cref="LogWriter"/>.</summary>
sealed class LogGroup(string name)
{
    const long MaxFileSize = 10 << 20, RewrittenFrom = 1 << 20;
    const int MaxWaitingBytes = 8 << 20;

    static readonly byte[] s_byteOrderMark = [0xEF, 0xBB, 0xBF];
    static readonly byte[] s_blankLines = Encoding.UTF8.GetBytes(Environment.NewLine + Environment.NewLine);
    static readonly byte[] s_outOfRange = Encoding.UTF8.GetBytes(string.Join(
        Environment.NewLine, "", "", new string('-', 27), ">>> Log file out of range!", new string('-', 27), ""));

    static readonly byte[] s_end = Encoding.UTF8.GetBytes(string.Join(
        Environment.NewLine, new string('-', 27), ">>> The log ends here. What follows is older.", new string('-', 27), ""));

    readonly LogChunks _waiting = new();
    /// <summary>The chunk that is being written; it stays until all of it is in the file.</summary>
    LogChunk? _inWork;
    int _lostEntries;
    SafeFileHandle? _file;
    long _position;
    bool _wasOpened, _hasStartedOver;

    /// <summary>How often the console was told that the file cannot be written.</summary>
    public int ReportCount;

    public string Name => name;

    /// <summary>"" while this run has no folder yet.</summary>
    public string Path => LogFolders.GetFile(name);

    /// <summary>
    /// Memory stays bounded while the file cannot be written; the file tells later how many entries are missing. The newest stays, however long.
    /// </summary>
    public void Add(ReadOnlySpan<byte> entry)
    {
        _waiting.Add(entry, this, 0);
        while (_waiting.Bytes > MaxWaitingBytes && _waiting.Count > 1) _lostEntries += _waiting.Take()!.EntryCount;
    }

    /// <summary>Writes everything that waits. What cannot be written goes on waiting.</summary>
    public void Write()
    {
        if (_inWork == null && _waiting.IsEmpty || !OpenFile()) return;
        while (true)
        {
            _inWork ??= _lostEntries > 0 ? LossNotice() : _waiting.Take();
            if (_inWork == null) break;
            Write(_inWork);
            _inWork.Return();
            _inWork = null;
        }
        // The next entry takes its place.
        if (_hasStartedOver) RandomAccess.Write(_file!, s_end, _position);
    }

    /// <summary>The next write opens the file again and goes on where this one ended. False when it was not open.</summary>
    public bool CloseFile()
    {
        if (_file == null) return false;
        _file.Dispose();
        _file = null;
        return true;
    }

    /// <summary>False while there is no folder to write to.</summary>
    bool OpenFile()
    {
        if (_file != null) return true;
        string path = Path;
        if (path == "") return false;
        Directory.CreateDirectory(System.IO.Path.GetDirectoryName(path)!);
        _file = File.OpenHandle(path, _wasOpened ? FileMode.OpenOrCreate : FileMode.Create, FileAccess.Write, FileShare.ReadWrite);
        _wasOpened = true;
        _position = Math.Min(_position, RandomAccess.GetLength(_file));
        if (_position == 0) Append(s_byteOrderMark);
        return true;
    }

    LogChunk LossNotice()
    {
        var notice = new LogEntry();
        notice.Text.AppendFormat("{0} entries are missing here: too much waited while the file could not be written, or writing was paused.", _lostEntries);
        notice.End();
        LogChunk chunk = LogChunk.Rent(notice.Text.Length);
        chunk.TryAdd(notice.Text.Text, this, 0);
        notice.Dispose();
        _lostEntries = 0;
        return chunk;
    }

    void Write(LogChunk chunk)
    {
        while (!chunk.IsRead)
        {
            // Near the limit, any of the entries may be the one that passes it.
            ReadOnlySpan<byte> bytes = _position + chunk.Unread.Length > MaxFileSize ? chunk.NextEntry : chunk.Unread;
            Append(bytes);
            chunk.Skip(bytes.Length);
            if (_position > MaxFileSize) StartOver();
        }
    }

    void Append(ReadOnlySpan<byte> bytes)
    {
        RandomAccess.Write(_file!, bytes, _position);
        _position += bytes.Length;
    }

    /// <summary>The first part of the file stays: it tells how the run began.</summary>
    void StartOver()
    {
        Append(s_outOfRange);
        _position = RewrittenFrom;
        _hasStartedOver = true;
        Append(s_blankLines);
    }
}
