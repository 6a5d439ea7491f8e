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
public sealed class GOU_RemoteFileReceiver : Behaviour
{
    public const int DefaultPort = 32415;

    const string SenderKey = "remote_file_sender";
    const int Backlog = 10, PauseMS = 100;

    public int Port = DefaultPort;
    Thread? m_recvThread;
    Socket? m_socket, _connection;
    volatile Status m_status;
    volatile bool m_exit;
    string m_root = "";

    public enum Status { None = 0, Accepting = 1, Receiving = 2, Done = 3 }

    public string status => m_status.ToString();

    void OnEnable()
    {
        (m_exit, m_status, m_root) = (false, Status.None, ProjectPath.persistentDataPath);
        IPAddress.TryParse(ApplicationStreamingAssetsLoader.Config.global.Get(SenderKey, ""), out IPAddress? sender);
        m_recvThread = new Thread(() => Receive(sender)) { Name = nameof(GOU_RemoteFileReceiver), IsBackground = true };
        m_recvThread.Start();
        using var yellow = UDebug.ChangeColor(ColorIndex.Yellow);
        UDebug.Print("Remote file receiver started.");
    }

    void OnDisable()
    {
        m_exit = true;
        m_status = Status.None;
        // Whoever waits at one of them wakes up.
        Interlocked.Exchange(ref m_socket, null)?.Dispose();
        Interlocked.Exchange(ref _connection, null)?.Dispose();
        m_recvThread?.Join();
        m_recvThread = null;
    }

    void Receive(IPAddress? sender)
    {
        try
        {
            using var socket = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
            socket.Bind(new IPEndPoint(sender == null ? IPAddress.Loopback : IPAddress.Any, Port));
            socket.Listen(Backlog);
            Interlocked.Exchange(ref m_socket, socket);
            while (!m_exit)
            {
                m_status = Status.Accepting;
                Serve(socket.Accept(), sender);
                if (m_exit) break;
                m_status = Status.Done;
                Thread.Sleep(PauseMS);
            }
        }
        catch (Exception failure) when (m_exit && failure is SocketException or ObjectDisposedException)
        {
            SocketError reason = (failure as SocketException)?.SocketErrorCode ?? SocketError.Interrupted;
            ULogFile.Shared.instance.Log("RemoteFileReceiver: SocketErrorCode = {0}", (int)reason);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        if (m_exit) m_status = Status.None;
    }

    /// <summary>What fails here ends this connection only.</summary>
    void Serve(Socket connection, IPAddress? sender)
    {
        try
        {
            Interlocked.Exchange(ref _connection, connection);
            IPAddress from = ((IPEndPoint)connection.RemoteEndPoint!).Address;
            if (m_exit) return;
            if (!IPAddress.IsLoopback(from) && !from.Equals(sender))
            {
                ULogFile.Shared.instance.LogWarning("Remote file receiver: '{0}' may not send.", from);
                return;
            }
            m_status = Status.Receiving;
            RemoteFileMessage.Receive(connection)?.Apply(m_root);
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
