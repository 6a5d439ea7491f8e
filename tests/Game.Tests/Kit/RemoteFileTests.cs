using System;
using System.IO;
using System.Net;
using System.Net.Sockets;
using System.Threading;
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

public sealed class RemoteFileTests : IDisposable
{
    const string Folder = "received";

    static readonly string s_root = ProjectPath.persistentDataPath;

    readonly GameObject _owner = new("receiver");
    readonly GOU_RemoteFileReceiver _receiver;
    readonly LogNotes _log = new();

    public RemoteFileTests()
    {
        TestHost.Get();
        _owner.SetActive(false);
        _receiver = _owner.AddComponent<GOU_RemoteFileReceiver>()!;
        _receiver.Port = LocalServer.FreePort();
        _owner.SetActive(true);
        Assert.True(SpinWait.SpinUntil(() => _receiver.status == "Accepting", 60_000));
    }

    public void Dispose()
    {
        EngineObject.DestroyImmediate(_owner);
        _log.Dispose();
        string folder = Path.Combine(s_root, Folder);
        if (Directory.Exists(folder)) Directory.Delete(folder, true);
    }

    static string PlaceOf(string name) => Path.Combine(s_root, Folder, name);

    static byte[] Message(string path, string command, byte[] content, int moreSize = 0)
    {
        var message = new MemoryStream();
        using var writer = new BinaryWriter(message);
        writer.Write(0);
        BinSerializer.Write_String(writer, path);
        BinSerializer.Write_String(writer, command);
        writer.Write(content.Length + moreSize);
        writer.Write(content);
        writer.Seek(0, SeekOrigin.Begin);
        writer.Write((int)message.Length);
        return message.ToArray();
    }

    /// <summary>Comes back when the receiver has closed the connection.</summary>
    void Send(byte[] message, int firstPiece = 0)
    {
        using var client = new TcpClient();
        client.Connect(IPAddress.Loopback, _receiver.Port);
        client.NoDelay = true;
        NetworkStream stream = client.GetStream();
        if (firstPiece > 0)
        {
            stream.Write(message, 0, firstPiece);
            Thread.Sleep(20);
        }
        stream.Write(message, firstPiece, message.Length - firstPiece);
        client.Client.Shutdown(SocketShutdown.Send);
        stream.ReadTimeout = 10000;
        try
        {
            Assert.Equal(-1, stream.ReadByte());
        }
        catch (IOException)
        {
            // It closed before it had read all.
        }
    }

    [Fact]
    public void Files_are_written_replaced_described_and_removed()
    {
        byte[] content = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10];
        string file = PlaceOf("new/a.bin");
        Send(Message($@"{Folder}\new\a.bin", "write", content), firstPiece: 3);
        Assert.Equal(content, File.ReadAllBytes(file));
        Assert.Equal(1, _log.Count($"Remote file has been saved: '{file}', size: 10 B"));

        Send(Message($"{Folder}/new/a.bin", "write", new byte[9000]));
        Send(Message($"{Folder}/new/a.bin", "write", content, moreSize: 1));
        byte[] cut = Message($"{Folder}/new/a.bin", "write", content);
        Send(cut[..^2]);
        Assert.Equal(9000, new FileInfo(file).Length);

        File.WriteAllText(file + ".tmp", "left over");
        Send(Message($"{Folder}/new/a.bin", "REMOVE", []));
        Assert.False(File.Exists(file));
        Send(Message($"{Folder}/new/a.bin", "ping", []));
        Assert.Equal(1, _log.Count($"Target file does not exist: '{file}'"));
    }

    [Fact]
    public void Nothing_outside_the_data_folder_is_touched()
    {
        string outside = Path.Combine(Path.GetTempPath(), Path.GetRandomFileName());
        Directory.CreateDirectory(outside);
        Directory.CreateDirectory(PlaceOf(""));
        Directory.CreateSymbolicLink(PlaceOf("link"), outside);
        try
        {
            string file = Path.Combine(outside, "a.txt");
            File.WriteAllText(file, "old");
            foreach (string path in new[] { file, Path.GetRelativePath(s_root, file), $"{Folder}/link/a.txt", $@"{Folder}\..\..\a.txt", "." })
            {
                Send(Message(path, "write", [1]));
                Send(Message(path, "delete", []));
            }
            Assert.Equal(("old", 10), (File.ReadAllText(file), _log.Count("Remote file was refused")));
        }
        finally
        {
            Directory.Delete(outside, true);
        }
    }

    [Fact]
    public void A_stranger_cannot_fill_the_memory_or_hold_the_game()
    {
        Send(BitConverter.GetBytes(int.MaxValue));
        Assert.Equal(1, _log.Count("was refused"));
        using var silent = new TcpClient();
        silent.Connect(IPAddress.Loopback, _receiver.Port);
        Assert.True(SpinWait.SpinUntil(() => _receiver.status == "Receiving", 60_000));
        long start = Environment.TickCount64;
        _receiver.enabled = false;
        Assert.True(Environment.TickCount64 - start < 3000);
        Assert.Equal("None", _receiver.status);
        _receiver.enabled = true;
        Assert.True(SpinWait.SpinUntil(() => _receiver.status == "Accepting", 60_000));
        _receiver.enabled = false;
        Assert.Equal(1, _log.Count("RemoteFileReceiver: SocketErrorCode"));
        Assert.Empty(_log.TakeErrors());
    }
}
