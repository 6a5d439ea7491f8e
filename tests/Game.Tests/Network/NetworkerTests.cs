/*
 * Checks the network client against a real socket: the bytes of its frames, their masking, the
 * order in which handlers run, and what happens when a line ends, floods or breaks. Most tests
 * open a LineStage, send bytes from its Server and let StepUntil drive the client until the effect
 * shows. Received messages wait in a queue until Update hands them to their handlers. The client
 * is shared by all tests, so each removes the handlers and listeners it has added.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Threading;
using Morvek.Base;
using Network;
using Network.Messages.PlumeGame.Bridge;
using static Game.Tests.Network.LineStage;

namespace Game.Tests.Network;

public class NetworkerTests
{
    /// <summary>
    /// The count 3 as four bytes, low byte first.
    /// </summary>
    static readonly byte[] s_acorns = [3, 0, 0, 0];
    static MessageBaseType Acorns => NetProtoBridge.MessageFactory_GetID("G2U_Acorns");

    [Fact]
    public void A_server_can_have_an_address_of_the_newer_kind()
    {
        using LineStage line = new LineStage("::1").Connect();
        Assert.True(Client.SendByType((MessageBaseType)7));
        // A message without a body is 7 bytes: length 7, id 7 and a zero.
        Assert.Equal("07000000070000", Convert.ToHexString(line.Receive(7)));
    }

    [Fact]
    public void Frames_are_masked_with_the_key_of_their_connection()
    {
        using LineStage line = new LineStage().Connect();
        Client.SetSignedKey([0x10, 0x20]);
        var message = new Raw(0x1234, 0xFF, 0x02, 0x41);
        Assert.True(Client.SendMessage(message));
        // The body is masked with the two key bytes in turn: FF ^ 10 = EF, 02 ^ 20 = 22, 41 ^ 10 =
        // 51. The byte before it, 42, is the low byte of the plain body's sum, 142, and so is the
        // same in the unmasked frame at the end.
        Assert.Equal("0A000000341242EF2251", Convert.ToHexString(line.Receive(10)));
        Assert.True(Client.SendByType((MessageBaseType)7));
        Assert.Equal("07000000070000", Convert.ToHexString(line.Receive(7)));
        byte[] ping = [9, 0, 0, 0, 8, 0, 0, 1, 2];
        // The same array goes out twice. Were it masked in place, the second frame would carry 01
        // 02 again instead of 11 22.
        for (int i = 0; i < 2; i++)
        {
            Assert.True(Client.SendBytes(ping, ping.Length, true, 0));
            Assert.Equal("090000000800001122", Convert.ToHexString(line.Receive(9)));
        }

        // The new connection knows no key yet, and receives with the one that both sides have.
        Client.SetDecodeKey([1, 2, 3]);
        line.Connect();
        int count = 0;
        using var handler = new NetMessageReg(NetProto.FormMessage.On("G2U_Acorns", heard => count = heard.Get<int>("m_count")));
        line.Server.Send(Frame((ushort)Acorns, s_acorns));
        StepUntil(() => count == 3);
        Assert.True(Client.SendMessage(message));
        Assert.Equal("0A000000341242FF0241", Convert.ToHexString(line.Receive(10)));
    }

    [Fact]
    public void A_login_request_goes_out_as_the_games_message_and_its_answer_comes_back_as_a_proxy()
    {
        using LineStage line = new LineStage().Connect();
        U2G_LoginFast request = U2G_LoginFast.sharedInstance;
        (request.m_sign, request.m_info) = ("s", new LoginBaseInfo { m_accountType = 14, m_uid = "u1" });
        // The request is a shared object, so a second sending has to give the same bytes as the
        // first.
        for (int i = 0; i < 2; i++)
        {
            Assert.True(Client.SendMessage(request));
            // The first 7 of the 19 bytes are the header. A text is its length in two bytes, then
            // its characters: 1, 0, 's'.
            Assert.Equal([1, 0, (byte)'s', 14, 0, 0, 0, 0, 2, 0, (byte)'u', (byte)'1'], line.Receive(19)[7..]);
        }

        G2U_GuideInfoList? guide = null;
        G2U_ClientMsgKey? key = null;
        using var handlers = new NetMessageReg(
            NetMessageReg.BindProxy<G2U_GuideInfoList>(list => guide = list), NetMessageReg.BindProxy<G2U_ClientMsgKey>(told => key = told));
        // In pieces, as lines do it.
        byte[] frames =
            [.. Frame((ushort)NetProtoBridge.MessageFactory_GetID(nameof(G2U_GuideInfoList)), 2, 0, 1, 9, 2, 8),
                .. Frame((ushort)NetProtoBridge.MessageFactory_GetID(nameof(G2U_ClientMsgKey)), 2, 0, 5, 0xFF)];
        // The frames have 12 and 10 bytes, so the third piece of 5 holds the end of one and the
        // beginning of the other.
        foreach (byte[] piece in frames.Chunk(5))
        {
            line.Server.Send(piece);
            Client.Update(0);
        }
        StepUntil(() => key != null);
        Assert.Equal([(1, 9), (2, 8)], guide!.m_list!.Select(static info => ((int)info.m_group, (int)info.m_process)));
        // The key's bytes are signed: FF arrives as -1.
        Assert.Equal([5, -1], key!.m_key!);
    }

    [Fact]
    public void A_handler_that_leaves_or_fails_keeps_the_message_from_no_other()
    {
        using var log = new LogNotes();
        using LineStage line = new LineStage().Connect();
        string called = "";
        NetMessageReg? once = null;
        // Removes itself and then throws, while the client is still going through the handlers of
        // this message. The first message must reach the second handler all the same, and the
        // second message finds that one alone.
        once = new NetMessageReg(Acorns, _ =>
        {
            called += "once ";
            once!.Dispose();
            throw new InvalidOperationException("on purpose");
        });
        using var always = new NetMessageReg(Acorns, _ => called += "always ");
        line.Server.Send([.. Frame((ushort)Acorns, s_acorns), .. Frame((ushort)Acorns, s_acorns)]);
        StepUntil(() => called.EndsWith("always always "));
        Assert.Equal("once always always ", called);
    }

    [Fact]
    public void A_handler_may_register_anew_and_step_the_client()
    {
        using LineStage line = new LineStage().Connect();
        List<string> called = [];
        NetMessageHandler again = null!, quiet = _ => called.Add("quiet");
        again = _ =>
        {
            called.Add("again");
            // Registering anew puts this handler behind quiet, for the next message on. The
            // message in hand goes on with the handlers it started with.
            Client.UnRegister(Acorns, again);
            Client.Register(Acorns, again);
            Client.Update(0);
            called.Add("on");
        };
        Client.Register(Acorns, again);
        Client.Register(Acorns, quiet);
        line.Server.Send([.. Frame((ushort)Acorns, s_acorns), .. Frame((ushort)Acorns, s_acorns)]);
        // Both are there before the first is handled.
        Thread.Sleep(50);
        // The first message calls again, whose inner Update hands the second to quiet and again.
        // Both calls of again then end, and the first message goes on to quiet, which makes six
        // entries.
        StepUntil(() => called.Count == 6);
        // The second message is handled within the first one, by the handlers in their new order.
        Assert.Equal(["again", "quiet", "again", "on", "on", "quiet"], called);
        // These two were registered by hand, so no NetMessageReg removes them.
        Client.UnRegister(Acorns, again);
        Client.UnRegister(Acorns, quiet);
    }

    [Fact]
    public void Each_handler_can_read_the_message_from_its_beginning()
    {
        using LineStage line = new LineStage().Connect();
        Launcher.LuaStarter.Initialize();
        LuaNetProto.Initialize();
        List<string> read = [];
        NetMessageHandler script = _ =>
        {
            nint L = NativeLua.LuaTasker.GetLuaMainThread();
            // Reads the message that is being handled. Had the first handler's reading moved the
            // position for good, the second would not get 3. A script error would land in the list
            // as text and fail the comparison.
            NativeLua.LuaDLL.luaL_dostring(L, "return LuaNetProto.Deserialize({fields='count,t'}).count");
            read.Add(NativeLua.LuaDLL.lua_tostring(L, -1)!);
            NativeLua.LuaDLL.lua_pop(L, 1);
        };
        using NetMessageReg first = new(Acorns, script), second = new(Acorns, script);
        line.Server.Send(Frame((ushort)Acorns, s_acorns));
        StepUntil(() => read.Count == 2);
        Assert.Equal(["3", "3"], read);
    }

    [Fact]
    public void Who_hears_of_frames_as_they_come_may_wait_for_the_main_thread()
    {
        using var log = new LogNotes();
        using LineStage line = new LineStage().Connect();
        using var isStepped = new ManualResetEventSlim();
        int heard = 0;
        // The first listener throws and must not keep the frame from the second. That one blocks
        // until the main thread has finished an Update.
        NetMsgPackRecvCallback failing = static _ => throw new InvalidOperationException("on purpose"), waiting = _ =>
        {
            Assert.True(isStepped.Wait(5000));
            heard++;
        };
        Client.onNetMsgPackRecvCallback += failing;
        Client.onNetMsgPackRecvCallback += waiting;
        line.Server.Send(Frame(7));
        // Gives the frame time to arrive, so that the listener is already waiting when Update
        // runs.
        Thread.Sleep(50);
        // If Update needed something that the blocked listener's thread holds, or ran the listener
        // itself, isStepped could not be set in time and the wait would fail after 5 seconds.
        Client.Update(0.01f);
        isStepped.Set();
        Assert.True(SpinWait.SpinUntil(() => heard == 1, 5000));
        Client.onNetMsgPackRecvCallback -= failing;
        Client.onNetMsgPackRecvCallback -= waiting;
    }

    /// <summary>No server sends such a length: the stream is lost, and nothing may grow or hang.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(5)]
    [InlineData(-1)]
    public void A_length_that_cannot_be_ends_the_connection(int length)
    {
        using var log = new LogNotes();
        using LineStage line = new LineStage().Connect();
        // The length counts itself and the id, so 6 is the smallest that can be; 0, 5 and -1 are
        // all below it.
        line.Server.Send([.. BitConverter.GetBytes(length), 1, 0, 7, 7, 7]);
        StepUntil(static () => Client.status == SocketClient.Status.Disconnected);
        line.Connect();
        Assert.True(Client.isConnected);
    }

    /// <summary>The game used to hang, and its memory to grow, for as long as the server went on.</summary>
    [Fact]
    public void A_server_that_never_stops_talking_takes_no_more_than_its_share()
    {
        using LineStage line = new LineStage().Connect();
        // 20,000 frames of 6 bytes, 120,000 bytes in one call of Send.
        byte[] flood = [.. Enumerable.Repeat(Frame(7), 20_000).SelectMany(static frame => frame)];
        long sent = 0;
        // Send blocks once the client stops reading and the system's buffers are full. The thread
        // ends when its socket is closed under it, which is why those two exceptions are expected.
        var talker = new Thread(() =>
        {
            try
            {
                while (true) sent += line.Server.Send(flood);
            }
            catch (System.Net.Sockets.SocketException) { }
            catch (ObjectDisposedException) { }
        });
        talker.Start();
        for (int i = 0; i < 10; i++) Client.Update(0.02f);
        long before;
        // Waits until the sum stays the same for 200 ms, which means that the talker is stuck.
        for (before = -1; before != sent; Thread.Sleep(200)) before = sent;
        // 64 << 20 is 64 MiB, the limit for what client and system may take in together.
        Assert.InRange(sent, 1, 64 << 20);
        Client.Update(0.02f);
        // Closing both ends frees the talker from its blocked Send, so that it can be joined.
        Client.Disconnect(false, true);
        line.Server.Dispose();
        Assert.True(talker.Join(5000));
    }

    [Fact]
    public void Listeners_hear_how_each_connection_fares()
    {
        using LineStage line = new LineStage().Connect();
        List<SocketClient.Status> heard = [];
        // The failing listener is added first, so the other one hears a change just if the client
        // goes on after an exception.
        NetStatusChanged failing = static _ => throw new InvalidOperationException("on purpose"), listener = heard.Add;
        using var log = new LogNotes();
        Client.onStateChanged += failing;
        Client.onStateChanged += listener;
        int count = 0;
        using var handlers = new NetMessageReg(Acorns, _ => count++);

        // Connected anew before anybody looks.
        line.Connect();
        line.Server.Send(Frame((ushort)Acorns, s_acorns));
        StepUntil(() => count == 1);
        line.Server.Dispose();
        StepUntil(() => heard is [.., SocketClient.Status.Disconnected]);
        // Listening and stopping again yields a port where nobody answers, so the attempt to
        // connect must fail.
        using var closed = new System.Net.Sockets.TcpListener(System.Net.IPAddress.Loopback, 0);
        closed.Start();
        int port = ((System.Net.IPEndPoint)closed.LocalEndpoint).Port;
        closed.Stop();
        // The Disconnected from the line before would otherwise satisfy the wait at once.
        heard.Clear();
        Client.SetIPAddress("127.0.0.1", port);
        Client.AsyncConnect(5000);
        StepUntil(() => heard is [.., SocketClient.Status.Disconnected]);
        Client.onStateChanged -= listener;
        Client.onStateChanged -= failing;
    }

    [Fact]
    public void An_address_that_a_listener_sets_at_the_end_of_a_connection_is_not_forgotten_with_the_old_one()
    {
        using LineStage line = new LineStage().Connect();
        using var next = new LineStage();
        // The constructor of next has just given the client its own address, so this is the port
        // of next.
        int port = Client.port;
        NetStatusChanged listener = null!;
        listener = _ =>
        {
            // Has to come first: the new connection changes the status too and would call the
            // listener again.
            Client.onStateChanged -= listener;
            Client.SetIPAddress("127.0.0.1", port);
            Client.AsyncConnect(5000);
        };
        Client.onStateChanged += listener;
        // The first true makes the client forget its address, as the last lines show. It must not
        // forget the one that the listener sets on this occasion.
        Client.Disconnect(true, true);
        // Nobody accepts on next; the system completes the connection for a listening socket by
        // itself.
        StepUntil(static () => Client.isConnected);
        Assert.Equal(("127.0.0.1", port), (Client.ip, Client.port));
        Client.Disconnect(true, true);
        Assert.False(Client.hasConnectionInfo);
    }

    /// <summary>They say why it hangs up, and nothing is stepped between the two.</summary>
    [Fact]
    public void The_last_words_of_a_server_are_heard_after_its_farewell()
    {
        using LineStage line = new LineStage().Connect();
        int count = 0;
        using var handlers = new NetMessageReg(Acorns, _ => count++);
        line.Server.Send([.. Frame((ushort)Acorns, s_acorns), .. Frame((ushort)Acorns, s_acorns)]);
        line.Server.Dispose();
        // Without any Update the client notices the end by itself, while both messages still wait
        // in its queue.
        Assert.True(SpinWait.SpinUntil(static () => Client.status == SocketClient.Status.Disconnected, 60_000));
        // The skip costs the next Update its messages. The one after it hands over both, although
        // the line is long closed.
        Client.AddSkipFrame(1);
        Client.Update(0.1f);
        Assert.Equal(0, count);
        Client.Update(0.1f);
        Assert.Equal(2, count);
    }

    [Fact]
    public void A_report_of_what_runs_names_the_message_that_is_handled()
    {
        using LineStage line = new LineStage().Connect();
        string running = "";
        // The report is taken inside the handler, while the message is still being handled.
        using var handlers = new NetMessageReg(Acorns, _ => running = FunctionCallStack.sharedInstance.Dump(compact: true));
        line.Server.Send(Frame((ushort)Acorns, s_acorns));
        StepUntil(() => running != "");
        Assert.Contains($"id = {(int)Acorns}", running);
    }

    [Fact]
    public void A_message_that_nobody_takes_holds_the_others_back_for_a_while()
    {
        using var log = new LogNotes();
        using LineStage line = new LineStage().Connect();
        int pings = 0;
        using var handlers = new NetMessageReg(NetProtoBridge.MessageFactory_GetID(nameof(G2U_KickOut)), _ => pings++);
        line.Server.Send([.. Frame((ushort)Acorns, s_acorns), .. Frame((ushort)NetProtoBridge.MessageFactory_GetID(nameof(G2U_KickOut)), 1)]);
        // The message without a handler must be in the queue before the updates are counted.
        StepUntil(static () => !Client.isRecvQueueEmpty, 0.001f);
        // Sixty updates of 0.1 add up to 6 seconds, and the message behind still has to wait.
        // Later the client gives the first one up, with a single error, and the second arrives.
        for (int i = 0; i < 60; i++) Client.Update(0.1f);
        Assert.Equal(0, pings);
        StepUntil(() => pings == 1, 0.1f);
        Assert.Single(log.Entries, static entry => entry.type == Engine.LogType.Error);

        Client.AddSkipFrame(2);
        line.Server.Send(Frame((ushort)NetProtoBridge.MessageFactory_GetID(nameof(G2U_KickOut)), 1));
        StepUntil(() => pings == 2, 0.1f);
        // The skips are used up one by one and do not hold messages back for good.
        Assert.Equal(0, Client.GetSkipFrame());
    }

    [Fact]
    public void What_was_sent_last_still_arrives()
    {
        using LineStage line = new LineStage().Connect();
        // Each frame has 7 bytes of header and 1 of body, 160 for all twenty. The line is closed
        // right away, with the delay of 100 ms not yet over, and still none may be lost.
        for (int i = 0; i < 20; i++) Assert.True(Client.SendMessage(new Raw(5, 1), delayInMS: 100));
        Client.Disconnect(false, true);
        Assert.Equal(160, line.Receive(160).Length);
    }

    [Fact]
    public void Without_a_line_or_a_body_nothing_counts_as_sent()
    {
        using var log = new LogNotes();
        List<bool> told = [];
        Action<ID32, BaseMessage, bool> listener = (_, _, isSent) => told.Add(isSent);
        Client.postMessageHook += listener;
        Assert.False(Client.SendMessage(new Raw(5, 1)));
        using (LineStage line = new LineStage().Connect())
        {
            // An id of 0 is refused, and so is a body as large as the whole buffer, which leaves
            // no room for the header.
            Assert.False(Client.SendMessage(new Raw(0, 1)) || Client.SendMessage(new Raw(5, new byte[BaseMessage.BYTE_BUFFER_SIZE])));
            Assert.True(Client.SendMessage(new Raw(5, 1)));
        }
        Client.postMessageHook -= listener;
        // Of the four calls the hook hears three: one of the refusals does not reach it.
        Assert.Equal([false, false, true], told);
    }

    /// <summary>
    /// A message with any id and body. It writes the body alone and returns its length; the client
    /// adds the header.
    /// </summary>
    sealed class Raw(int id, params byte[] body) : BaseMessage
    {
        public override MessageBaseType GetId() => (MessageBaseType)id;

        public override int Serialize(FastestBinaryWriter writer)
        {
            writer.Write(body);
            return body.Length;
        }
    }
}
