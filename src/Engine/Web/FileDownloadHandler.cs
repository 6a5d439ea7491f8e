using System;
using System.IO;
using System.Threading;

namespace Engine;

/// <summary>
/// Writes the answer into a file; that of an error leaves the file as it was. A transfer that is broken off leaves as many bytes as the
/// request's byte count last said, so that the next one can go on from there.
/// </summary>
public sealed class FileDownloadHandler(string path, bool append = false) : DownloadHandler
{
    readonly Lock _lock = new();
    FileStream? _file;
    long _start;
    bool _isWhole, _isClosed;

    internal override void Begin(bool isSuccess, long length)
    {
        lock (_lock)
        {
            if (!isSuccess || _isClosed) return;
            if (Path.GetDirectoryName(path) is { Length: > 0 } folder) Directory.CreateDirectory(folder);
            _file = new FileStream(path, append ? FileMode.Append : FileMode.Create, FileAccess.Write, FileShare.Read, bufferSize: 0);
            _start = _file.Position;
        }
    }

    /// <summary>Counts only what is in the file.</summary>
    internal override void Receive(ReadOnlySpan<byte> part)
    {
        lock (_lock)
        {
            if (_file == null) return;
            _file.Write(part);
            Count += part.Length;
        }
    }

    /// <summary>Whoever is told of a whole file may note so at once, and after a power cut the note alone would be left.</summary>
    internal override void End()
    {
        lock (_lock)
        {
            _file?.Flush(flushToDisk: true);
            _isWhole = true;
        }
    }

    internal override void Close()
    {
        lock (_lock)
        {
            _file?.Dispose();
            _file = null;
        }
    }

    public override void Dispose()
    {
        lock (_lock)
        {
            _isClosed = true;
            // A second game may have gone on with the same file, and that must not be cut.
            if (_file != null && !_isWhole && Reported >= 0 && _file.Length == _start + Count)
            {
                Count = Reported;
                _file.SetLength(_start + Count);
            }
            // Within the lock: the transfer still runs, and would write the next part behind the cut.
            Close();
        }
        base.Dispose();
    }
}
