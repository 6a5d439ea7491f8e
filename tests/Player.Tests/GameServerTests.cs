/*
 * Tests the game server by building and reading its frames directly, over TCP and over WebSocket.
 * FindAccount gets an account over HTTP, Line.Open connects and takes the key that the server
 * sends first, and LogIn makes the message that must come before play. Receive insists on the very
 * next message, while ReceiveUntil skips others. Most tests share one server, so they use
 * different player names and clean up what would disturb the rest.
 */
using System;
using System.Buffers.Binary;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Net.Http;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text.Json;
using System.Threading.Tasks;
using DevServer;
using NetProto;

namespace Player.Tests;

/// <summary>The game server, spoken to in bytes.</summary>
public sealed class GameServerTests(ServerProcess server) : IClassFixture<ServerProcess>
{
    const int Quick = 14;

    /// <summary>
    /// Every message from the server is XORed with this key, even the one that brings the line's
    /// own key. What the client sends uses that other key.
    /// </summary>
    static readonly byte[] s_sharedKey = Convert.FromHexString("5b0e8c3f71a2d694");

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_player_signs_in_and_a_second_device_takes_over(bool overWebSocket)
    {
        (string uid, string token) = await FindAccount("Wren");
        using Line first = await Line.Open(server, overWebSocket), second = await Line.Open(server, overWebSocket);
        // The refusal must leave the line open, as the right token is then sent over the same one.
        first.Send(LogIn(uid, "tok-of-somebody-else"));
        Assert.Equal(-3, first.Receive("G2U_LoginFailed").Number("m_failed"));
        first.Send(LogIn(uid, token));
        string sign = first.Receive("G2U_ReconectSign").Text("m_sign");
        long player = first.Receive("G2U_LoginSuccess").Number("m_userId");
        // The elements are evaluated from left to right, so this also checks the order of the
        // three messages after a sign-in.
        Assert.Equal(["G2U_GuideInfoList", "G2U_Acorns", "G2U_Wishes"], [first.Receive().Form.Name, first.Receive().Form.Name, first.Receive().Form.Name]);

        first.Send(new Message("U2G_Acorns") { ["m_count"] = 3 });
        Assert.Equal(3, first.Receive("G2U_Acorns").Number("m_count"));

        // The second device gives no token: the player's id and the sign from the first sign-in
        // are enough. The first line is then told that it has been replaced.
        second.Send(new Message("U2G_Reconect") { ["m_userId"] = player, ["m_sign"] = sign });
        Assert.Equal(0, second.Receive("G2U_ReconectResult").Number("m_result"));
        Assert.Equal(1, first.Receive("G2U_KickOut").Number("m_reason"));
    }

    [Fact]
    public async Task Who_cannot_be_saved_plays_all_the_same()
    {
        // Where a folder stands, the server cannot make its file, as on a full disk.
        DirectoryInfo obstacle = Directory.CreateDirectory(server.Folder + "/players.json.tmp");
        (string uid, string token) = await FindAccount("Siskin");
        using Line line = await Line.Open(server, false);
        line.Send(LogIn(uid, token));
        line.ReceiveUntil("G2U_Wishes");
        // The server is shared, so the obstacle has to go before other tests need their players
        // saved.
        obstacle.Delete();
    }

    [Fact]
    public async Task A_wish_is_seen_by_everybody_unless_it_is_refused()
    {
        using Line writer = await Line.Open(server, false), reader = await Line.Open(server, true);
        foreach ((Line line, string name) in new[] { (writer, "Heron"), (reader, "Plover") })
        {
            (string uid, string token) = await FindAccount(name);
            line.Send(LogIn(uid, token));
            line.ReceiveUntil("G2U_Wishes");
        }
        // The good wish goes last on the same line. The reader's next list must hold it alone, so
        // a refused wish that had been taken would show up there. The second text has 61
        // characters, one more than those the next test gets through.
        foreach ((int lantern, string text) in new[] { (65, "JACKPOT for all"), (65, new string('a', 61)), (64, "一个平静的夏天") })
            writer.Send(new Message("U2G_Wish") { ["m_lantern"] = lantern, ["m_text"] = text });
        var wish = (Message)Assert.Single((List<object>)reader.ReceiveUntil("G2U_Wishes").Value("m_list"));
        Assert.Equal((64, "一个平静的夏天", "Heron"), (wish.Number("m_lantern"), wish.Text("m_text"), wish.Text("m_from")));
    }

    /// <summary>Each wish is told to everybody here, and the lines of those who read nothing fill up.</summary>
    [Fact]
    public async Task A_game_that_stands_still_holds_up_nobody_and_no_lantern_takes_anothers_place()
    {
        // A server of its own keeps these wishes out of the shared one, where the test above
        // expects a single wish.
        using var alone = new ServerProcess();
        using Line writer = await Line.Open(alone, false), frozen = await Line.Open(alone, false);
        foreach ((Line line, string name) in new[] { (writer, "Heron"), (frozen, "Plover") })
        {
            (string uid, string token) = await FindAccount(name, alone);
            line.Send(LogIn(uid, token));
            line.ReceiveUntil("G2U_Wishes");
        }
        // The 400 wishes go to lanterns 0 to 255, and the last 144 replace earlier ones, so 256
        // remain. The frozen line reads nothing after its sign-in.
        for (int i = 0; i < 400; i++) writer.Send(new Message("U2G_Wish") { ["m_lantern"] = i % 256, ["m_text"] = new string('愿', 60) });
        // The writer gets one list for each wish, so 399 are skipped and the 400th is the full
        // one.
        for (int i = 0; i < 399; i++) writer.ReceiveUntil("G2U_Wishes");
        Assert.Equal(256, ((List<object>)writer.ReceiveUntil("G2U_Wishes").Value("m_list")).Count);
    }

    [Fact]
    public async Task A_page_in_a_browser_gets_no_line()
    {
        using var socket = new ClientWebSocket();
        // Browsers add an Origin header to a WebSocket handshake by themselves, and the game does
        // not. The server refuses during the handshake, so connecting throws.
        socket.Options.SetRequestHeader("Origin", "http://somewhere.test");
        await Assert.ThrowsAsync<WebSocketException>(() => socket.ConnectAsync(new Uri($"ws://127.0.0.1:{server.Port}"), TestContext.Current.CancellationToken));
    }

    /// <summary>
    /// The numbers are little-endian: 07000000 is a length of 7, the bare head, and 0F27 is the id
    /// 9999. An empty body sums to 0, so 01 is wrong as a checksum and 00 is right.
    /// </summary>
    [Theory]
    [InlineData("07000000 6500 01", "wrong checksum")]
    [InlineData("FFFFFFFF 6500 00", "a length that no game sends")]
    [InlineData("07000000 0F27 00", "no such message")]
    public async Task What_no_game_sends_closes_the_line(string bytes, string reason)
    {
        using Line line = await Line.Open(server, false);
        line.SendRaw(Convert.FromHexString(bytes.Replace(" ", "")));
        Assert.True(line.IsAtItsEnd(), reason);
    }

    async Task<(string Uid, string Token)> FindAccount(string name, ServerProcess? of = null)
    {
        using HttpResponseMessage answer =
            await (of ?? server).Client.PostAsync("/signin", new FormUrlEncodedContent([new("name", name)]), TestContext.Current.CancellationToken);
        JsonElement account = JsonDocument.Parse(await answer.Content.ReadAsStringAsync(TestContext.Current.CancellationToken)).RootElement;
        return (account.GetProperty("uid").GetString()!, account.GetProperty("token").GetString()!);
    }

    /// <summary>
    /// The form of the inner message is taken from its parent, as its first nested one. The token
    /// travels in m_parm1, not among the account data.
    /// </summary>
    static Message LogIn(string uid, string token) => new("U2G_RequestLogin")
    {
        ["m_info"] = new Message(MessageForms.ByName["U2G_RequestLogin"].Nested[0])
        {
            ["m_accountType"] = Quick, ["m_appVersion"] = "1.0.0", ["m_deviceId"] = "d", ["m_uid"] = uid,
        },
        ["m_parm1"] = token, ["m_parm2"] = "android", ["m_parm3"] = "1001", ["m_language"] = 0,
    };

    sealed class Line : IDisposable
    {
        /// <summary>
        /// Both fields get their real values in Open. With an empty key, Send would divide by zero
        /// at the first byte of a body.
        /// </summary>
        Stream _stream = Stream.Null;
        byte[] _key = [];

        internal static async Task<Line> Open(ServerProcess server, bool overWebSocket)
        {
            var line = new Line();
            if (overWebSocket)
            {
                var socket = new ClientWebSocket();
                await socket.ConnectAsync(new Uri($"ws://127.0.0.1:{server.Port}"), TestContext.Current.CancellationToken);
                // The last argument makes the stream own the socket, so disposing the line closes
                // it. As a stream, both kinds of connection are read in the same way.
                line._stream = WebSocketStream.Create(socket, WebSocketMessageType.Binary, true);
            }
            else
            {
                // The plain TCP port is one above the HTTP port. The read timeout turns a message
                // that never comes into an exception after 10 seconds instead of a hang.
                line._stream = new TcpClient("127.0.0.1", server.Port + 1).GetStream();
                line._stream.ReadTimeout = 10_000;
            }
            // The values are boxed as sbyte and must be unboxed as such before they become bytes:
            // -1 gives 255.
            line._key = [.. ((List<object>)line.Receive("G2U_ClientMsgKey").Value("m_key")).Select(static value => (byte)(sbyte)value)];
            return line;
        }

        public void Dispose() => _stream.Dispose();

        internal void Send(Message message)
        {
            byte[] body = message.ToBytes(), frame = new byte[7 + body.Length];
            BinaryPrimitives.WriteInt32LittleEndian(frame, frame.Length);
            BinaryPrimitives.WriteUInt16LittleEndian(frame.AsSpan(4), message.Form.Id);
            // The checksum is the low byte of the sum over the plain body, so it is taken before
            // the XOR: 200 and 100 make 300, which gives 44. The length above counts the 7 bytes
            // of the head too.
            frame[6] = (byte)body.Sum(static value => value);
            for (int i = 0; i < body.Length; i++) frame[7 + i] = (byte)(body[i] ^ _key[i % _key.Length]);
            _stream.Write(frame);
        }

        internal void SendRaw(byte[] bytes) => _stream.Write(bytes);

        internal Message Receive(string name)
        {
            Message message = Receive();
            Assert.Equal(name, message.Form.Name);
            return message;
        }

        internal Message ReceiveUntil(string name)
        {
            Message message = Receive();
            while (message.Form.Name != name) message = Receive();
            return message;
        }

        internal Message Receive()
        {
            byte[] head = new byte[6];
            _stream.ReadExactly(head);
            // Frames from the server have no checksum, so their head is 6 bytes, and the length
            // includes it: 10 means a body of 4.
            byte[] body = new byte[BinaryPrimitives.ReadInt32LittleEndian(head) - 6];
            _stream.ReadExactly(body);
            for (int i = 0; i < body.Length; i++) body[i] ^= s_sharedKey[i % s_sharedKey.Length];
            return Message.Read(MessageForms.ById[BinaryPrimitives.ReadUInt16LittleEndian(head.AsSpan(4))], body);
        }

        internal bool IsAtItsEnd()
        {
            try
            {
                return _stream.ReadByte() < 0;
            }
            catch (IOException failure)
            {
                // A reset counts as an end like an orderly close, since a server that closes with
                // unread bytes may cause one. A timeout does not count, as the line would still be
                // open.
                return failure.InnerException is SocketException { SocketErrorCode: SocketError.ConnectionReset };
            }
        }
    }
}
