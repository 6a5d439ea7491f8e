/*
 * Connects the game's shared network client to a socket that the test holds, so that tests can see
 * raw bytes and send frames of their own. The constructor listens and gives the client the
 * address, Connect opens the line, and StepUntil drives host and client until something has
 * happened. There is one client for all stages, so the stage made last decides where it connects
 * next, and Dispose hangs up for the next user.
 */
using System;
using System.Buffers.Binary;
using System.Net;
using System.Net.Sockets;
using System.Threading;
using Networker = Network.Networker;

namespace Game.Tests.Network;

/// <summary>A client and, on this machine, the other end of its line.</summary>
sealed class LineStage : IDisposable
{
    static readonly byte[] s_sharedKey = Convert.FromHexString("5b0e8c3f71a2d694");
    readonly TcpListener _listener;

    public LineStage(string host = "127.0.0.1")
    {
        TestHost.Get();
        _listener = new TcpListener(IPAddress.Parse(host), 0);
        _listener.Start();
        Client.SetIPAddress(host, ((IPEndPoint)_listener.LocalEndpoint).Port);
    }

    public static Networker Client => Networker.sharedInstance!;

    public Socket Server { get; private set; } = null!;

    public LineStage Connect()
    {
        // AcceptSocket blocks this thread, so the client has to connect without being updated
        // meanwhile. Called again, this opens a new line, and Server becomes its end.
        Assert.True(Client.AsyncConnect(5000));
        Server = _listener.AcceptSocket();
        // A read for bytes that do not come throws after 5 seconds instead of hanging the test.
        Server.ReceiveTimeout = 5000;
        StepUntil(() => Client.isConnected);
        Client.Update(0);
        return this;
    }

    public byte[] Receive(int count)
    {
        byte[] bytes = new byte[count];
        // One read may bring fewer bytes than asked for, and 0 means that the other side has
        // closed.
        for (int read = 0, piece; read < count; read += piece)
        {
            piece = Server.Receive(bytes, read, count - read, SocketFlags.None);
            Assert.True(piece > 0, $"The line ended after {read} of {count} bytes.");
        }
        return bytes;
    }

    /// <summary>
    /// A server's frame has 6 bytes before the body, against 7 in the client's: id 7 without a body
    /// gives 06 00 00 00 07 00.
    /// </summary>
    public static byte[] Frame(ushort id, params byte[] body)
    {
        byte[] frame = new byte[6 + body.Length];
        BinaryPrimitives.WriteInt32LittleEndian(frame, frame.Length);
        BinaryPrimitives.WriteUInt16LittleEndian(frame.AsSpan(4), id);
        for (int i = 0; i < body.Length; i++) frame[6 + i] = (byte)(body[i] ^ s_sharedKey[i % 8]);
        return frame;
    }

    /// <param name="deltaTime">0 hands over all that waits.</param>
    public static void StepUntil(Func<bool> condition, float deltaTime = 0)
    {
        for (int i = 0; !condition(); i++)
        {
            string waiting = Client.isRecvQueueEmpty ? "no message waits" : $"a message waits for {Client.curMsgTimeDelay} ms";
            Assert.True(i < 5000, $"It did not come in time: {Client.status}, {waiting}, skips {Client.GetSkipFrame()}");
            // Else the clock would stand still, and a message for which an earlier frame had no time would never get old.
            TestHost.Get().Step(0.001);
            Client.Update(deltaTime);
            Thread.Sleep(1);
        }
    }

    public void Dispose()
    {
        Client.Disconnect(false, true);
        // Server is null if the test did not connect.
        Server?.Dispose();
        _listener.Dispose();
    }
}
