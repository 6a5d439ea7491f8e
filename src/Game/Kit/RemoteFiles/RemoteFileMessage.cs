using System;
using System.Buffers.Binary;
using System.IO;
using System.Net.Sockets;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>
/// What a developer's machine sends: the length of the whole message (4 bytes, as all numbers with the lowest first), path and command (each
/// behind its length in 2 bytes), the size of the new content, the content. "remove", "delete", "info" and "ping" need none; any other command
/// writes.
/// </summary>
sealed class RemoteFileMessage
{
    const int LongestMessage = 64 << 20, PieceSize = 4096, LongestSilenceMS = 5000;

    readonly ReadOnlyMemory<byte> _content;
    readonly string _path, _command;
    readonly bool _isWhole;

    RemoteFileMessage(MemoryStream received, int total)
    {
        received.Position = sizeof(int);
        using var reader = new BinaryReader(received);
        _path = BinSerializer.Read_String(reader);
        _command = BinSerializer.Read_String(reader).ToLowerInvariant();
        int size = reader.ReadInt32(), start = (int)received.Position;
        _isWhole = received.Length == total && total - start == size;
        if (_isWhole) _content = received.GetBuffer().AsMemory(start, size);
    }

    /// <summary>Null when the sender ends before its message, or announces one that nobody would send.</summary>
    internal static RemoteFileMessage? Receive(Socket connection)
    {
        connection.ReceiveTimeout = LongestSilenceMS;
        var received = new MemoryStream();
        Span<byte> piece = stackalloc byte[PieceSize];
        int total = 0;
        while (total == 0 || received.Length < total)
        {
            int count = connection.Receive(piece);
            if (count == 0) return null;
            received.Write(piece[..count]);
            if (total != 0 || received.Length < sizeof(int)) continue;
            total = BinaryPrimitives.ReadInt32LittleEndian(received.GetBuffer());
            if (total is >= sizeof(int) and <= LongestMessage) continue;
            ULogFile.Shared.instance.LogWarning("Remote file message of {0} bytes was refused.", total);
            return null;
        }
        return new RemoteFileMessage(received, total);
    }

    /// <param name="root">Nothing outside this folder is touched.</param>
    internal void Apply(string root)
    {
        if (_path == "") return;
        LogFile log = ULogFile.Shared.instance;
        log.Log("Remote file cmd( '{0}' ) has been received: '{1}'", _command, _path);
        if (FileUtils.FindPlaceBelow(root, _path) is not { } target)
        {
            log.LogWarning("Remote file was refused, as it lies outside the data folder: '{0}'", _path);
            return;
        }
        try
        {
            if (_command is "remove" or "delete") Remove(target);
            else if (_command is "info" or "ping") Describe(target);
            else if (_isWhole) Write(target);
        }
        catch (Exception failure)
        {
            log.LogError("Remote file cmd( '{0}' ) failed: '{1}': {2}", _command, target, failure.Message);
        }
    }

    static void Remove(string target)
    {
        if (File.Exists(target)) File.Delete(target);
    }

    static void Describe(string target)
    {
        var file = new FileInfo(target);
        if (!file.Exists)
        {
            ULogFile.Shared.instance.Log("Target file does not exist: '{0}'", target);
            return;
        }
        string attributes = StringUtils.EnumFlagsToString(file.Attributes, false);
        ULogFile.Shared.instance.Log("'{0}', size: {1}, created: {2}, {3}", target, file.Length, file.CreationTime, attributes);
    }

    /// <summary>The game sees the old file or the new one, never a part.</summary>
    void Write(string target)
    {
        string unfinished = target + ".tmp";
        Directory.CreateDirectory(Path.GetDirectoryName(target)!);
        File.Delete(unfinished);
        try
        {
            using (var file = new FileStream(unfinished, FileMode.CreateNew)) file.Write(_content.Span);
            File.Move(unfinished, target, overwrite: true);
        }
        finally
        {
            File.Delete(unfinished);
        }
        ULogFile.Shared.instance.Log("Remote file has been saved: '{0}', size: {1}", target, StringUtils.FormatMemorySize(_content.Length));
    }
}
