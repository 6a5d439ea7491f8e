using System;
using System.Net;
using System.Net.Sockets;
using System.Threading;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>
/// Takes changed data files from a developer's machine while the game runs, one message per connection (<see cref="RemoteFileMessage"/>).
/// It listens to this device only, which the cable reaches too; the setting "remote_file_sender" names one other machine that may send.
/// </summary>
[InstalledOnly]
public sealed class GOU_RemoteFileReceiver : Behaviour
{
    public const int DefaultPort = 32415;

    const string SenderKey = "remote_file_sender";
    const int Backlog = 10, PauseMS = 100;

    public int Port = DefaultPort;
    Thread? _recvThread;
    Socket? m_socket, _connection;
    volatile Status _status;
    volatile bool _exit;
    string _root = "";

    public enum Status { None = 0, Accepting = 1, Receiving = 2, Done = 3 }

    public string status => _status.ToString();

    void OnEnable()
    {
        (_exit, _status, _root) = (false, Status.None, ProjectPath.persistentDataPath);
        IPAddress.TryParse(ApplicationStreamingAssetsLoader.Config.global.Get(SenderKey, ""), out IPAddress? sender);
        _recvThread = new Thread(() => Receive(sender)) { Name = nameof(GOU_RemoteFileReceiver), IsBackground = true };
        _recvThread.Start();
        using var yellow = UDebug.ChangeColor(ColorIndex.Yellow);
        UDebug.Print("Remote file receiver started.");
    }

    void OnDisable()
    {
        _exit = true;
        _status = Status.None;
        // Whoever waits at one of them wakes up.
        Interlocked.Exchange(ref m_socket, null)?.Dispose();
        Interlocked.Exchange(ref _connection, null)?.Dispose();
        _recvThread?.Join();
        _recvThread = null;
    }

    void Receive(IPAddress? sender)
    {
        try
        {
            using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
            socket.Bind(new IPEndPoint(sender == null ? IPAddress.Loopback : IPAddress.Any, Port));
            socket.Listen(Backlog);
            Interlocked.Exchange(ref m_socket, socket);
            while (!_exit)
            {
                _status = Status.Accepting;
                Serve(socket.Accept(), sender);
                if (_exit) break;
                _status = Status.Done;
                Thread.Sleep(PauseMS);
            }
        }
        catch (Exception failure) when (_exit && failure is SocketException or ObjectDisposedException)
        {
            SocketError reason = (failure as SocketException)?.SocketErrorCode ?? SocketError.Interrupted;
            ULogFile.Shared.instance.Log("RemoteFileReceiver: SocketErrorCode = {0}", (int)reason);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        if (_exit) _status = Status.None;
    }

    /// <summary>What fails here ends this connection only.</summary>
    void Serve(Socket connection, IPAddress? sender)
    {
        try
        {
            Interlocked.Exchange(ref _connection, connection);
            IPAddress from = ((IPEndPoint)connection.RemoteEndPoint!).Address;
            if (_exit) return;
            if (!IPAddress.IsLoopback(from) && !from.Equals(sender))
            {
                ULogFile.Shared.instance.LogWarning("Remote file receiver: '{0}' may not send.", from);
                return;
            }
            _status = Status.Receiving;
            RemoteFileMessage.Receive(connection)?.Apply(_root);
            connection.Shutdown(SocketShutdown.Both);
        }
        catch (Exception failure) when (failure is SocketException or ObjectDisposedException)
        {
            // The sender fell silent or went away.
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        finally
        {
            Interlocked.Exchange(ref _connection, null);
            connection.Dispose();
        }
    }
}
