/*
 * Plays the game server against the real login flow, over a socket on this machine. The
 * constructor empties the stored data, binds the facades, starts listening and puts its own
 * address into the server list as the single entry. A test then moves Flow on with StepUntil,
 * takes the connection with Accept, reads requests with Receive and answers with Send or LetIn.
 * Accept has to come before these, since they work on the line it opens. Dispose restores the
 * static handlers that the constructor replaced and empties the stored data again.
 */
using System;
using System.Buffers.Binary;
using System.Collections.Generic;
using System.Net;
using System.Net.Sockets;
using System.Reflection;
using System.Threading;
using Engine;
using Launcher;
using Morvek.Base;
using NetProto;
using Network;
using Network.Messages.PlumeGame;
using PlumeGame;
using PlumeGame.Login;

namespace Game.Tests.Login;

/// <summary>A game that signs in, and the game server, which says what the test wants.</summary>
sealed class LoginStage : IDisposable
{
    static readonly byte[] s_sharedKey = Convert.FromHexString("5b0e8c3f71a2d694");

    readonly HeadlessHost _host = TestHost.Get();
    readonly TcpListener _listener = new(IPAddress.Loopback, 0);
    /// <summary>
    /// Initialisers run before the constructor's body, so this field and the next still get the
    /// handlers from before the stage, for Dispose to put back.
    /// </summary>
    readonly Action<GameStateId, Action?>? _changeState = LevelLoadingStateBase.API_ChangeState;
    readonly Action<string?, string?, string?, string?, Action?, Action?, Game.UI.ConfirmType, Action<bool>?>? _openDialog =
        CommonUtilsAPI.API_OpenConfirmWindow;
    Socket? _line;

    internal LoginStage()
    {
        LocalPrefs.DeleteAll();
        SecureStore.DeleteAll();
        // Facades only find modules that are loaded.
        foreach (string module in (ReadOnlySpan<string>)["DBConfig", "NetProto", "Game.Main"]) Assembly.Load(module);
        GameFacades.Bind();
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        _listener.Start();
        // Port 0 lets the system choose, so the real number is known after Start, and the server
        // list below needs it.
        Port = ((IPEndPoint)_listener.LocalEndpoint).Port;
        ServerListDataHelper.SetDataFromJSON($$"""
            { "appVersion": "1.0.0", "status": "Development", "serverList": [
              { "name": "Here", "type": "Prod", "status": "Normal", "enable": true, "ip": "127.0.0.1", "port": {{Port}}, "default": true, "id": 7 }] }
            """, new StreamingAssetsLoader.AssetLocation(StreamingAssetsLoader.AssetLocation.Type.BuiltinResources, ""));
        // The callback that comes with the state is dropped: the change is noted and nothing
        // loads.
        LevelLoadingStateBase.API_ChangeState = (state, _) => States.Add(state);
        // The fifth argument runs inside the call that opens the dialog, so the answer is given
        // before that call returns.
        CommonUtilsAPI.API_OpenConfirmWindow = (_, content, _, _, yes, _, _, _) =>
        {
            Questions.Add(content ?? "");
            yes?.Invoke();
        };
    }

    internal int Port { get; }
    internal string Address => $"127.0.0.1:{Port}";
    internal LoginFlow Flow { get; } = new();
    /// <summary>Where the game was sent.</summary>
    internal List<GameStateId> States { get; } = [];
    /// <summary>Dialogs; the player always agrees.</summary>
    internal List<string> Questions { get; } = [];

    public void Dispose()
    {
        Flow.Release();
        LeaveGame();
        _line?.Dispose();
        _listener.Dispose();
        (LevelLoadingStateBase.API_ChangeState, CommonUtilsAPI.API_OpenConfirmWindow) = (_changeState, _openDialog);
        ServerListDataHelper.sharedInstance!.data = null;
        LocalPrefs.DeleteAll();
        SecureStore.DeleteAll();
        LoginFlowBase.s_isFirstTimeLogin = true;
    }

    /// <summary>The line is closed, and nobody brings it back.</summary>
    internal void LeaveGame() => NetReconnectorAPI.SetEnable(false, "the player has left", null, disconnectNetworkWhenDisable: true);

    /// <summary>
    /// An accepted line stays open. Accept cannot follow, because Pending throws on a stopped
    /// listener.
    /// </summary>
    internal void CloseServer() => _listener.Stop();

    /// <summary>
    /// The condition is asked before the first step, so one that holds already costs nothing. With
    /// the default, 3000 rounds of 0.01 seconds give the game 30 seconds before the test fails.
    /// </summary>
    internal void StepUntil(Func<bool> isSo, double seconds = 0.01)
    {
        for (int i = 0; !isSo(); i++)
        {
            Assert.True(i < 3000, $"It did not come: {Flow.context?.curAction} at {Flow.checkpoint}, error {Flow.errorCode}");
            _host.Step(seconds);
            Networker.sharedInstance!.Update(0);
            Thread.Sleep(1);
        }
    }

    /// <summary>Takes the game's next connection and gives it an empty key, with which nothing is masked.</summary>
    internal void Accept()
    {
        _line?.Dispose();
        StepUntil(_listener.Pending);
        _line = _listener.AcceptSocket();
        SendRaw(201, 0, 0);
    }

    internal bool HasMessage => _line!.Available > 0;

    /// <summary>Waits for the game's next message.</summary>
    internal FormMessage Receive()
    {
        // The length is peeked and so stays in the line; the second read then takes the whole
        // frame: 4 bytes of length, 2 of id, 1 that is skipped, and the body from byte 7. Nothing
        // is unmasked here, which relies on the empty key from Accept.
        StepUntil(() => _line!.Available >= 4);
        byte[] frame = new byte[4];
        _line!.Receive(frame, SocketFlags.Peek);
        frame = new byte[BinaryPrimitives.ReadInt32LittleEndian(frame)];
        StepUntil(() => _line.Available >= frame.Length);
        _line.Receive(frame);
        var id = (MessageBaseType)BinaryPrimitives.ReadUInt16LittleEndian(frame.AsSpan(4));
        FormMessage message = FormMessage.Create(NetProtoBridge.MSG_IDToName(id)!);
        message.Deserialize(new FastestBinaryReader(frame[7..]));
        return message;
    }

    internal void Send(string name, Action<Dataset> fill)
    {
        FormMessage message = FormMessage.Create(name);
        fill(message.Fields);
        // A body must fit into these 200 bytes; the part that was written is what goes out.
        byte[] body = new byte[200];
        int length = message.Serialize(new FastestBinaryWriter(body));
        SendRaw((ushort)message.GetId(), body[..length]);
    }

    /// <summary>What the server says to a player who may come in.</summary>
    internal void LetIn(long userId, string sign = "sign")
    {
        // Three messages go out in a row. In the last, 1, 0 is the count in two bytes, low byte
        // first, and 1, 1 is the entry.
        Send("G2U_ReconectSign", fields => fields.Set("m_sign", sign));
        Send("G2U_LoginSuccess", fields => fields.Set("m_userId", userId));
        // A list with one entry: the player knows the guide.
        SendRaw(209, 1, 0, 1, 1);
    }

    /// <summary>
    /// The length counts its own 4 bytes and the 2 of the id: two body bytes make a frame of 8. The
    /// mask starts anew with each frame.
    /// </summary>
    void SendRaw(ushort id, params byte[] body)
    {
        byte[] frame = new byte[6 + body.Length];
        BinaryPrimitives.WriteInt32LittleEndian(frame, frame.Length);
        BinaryPrimitives.WriteUInt16LittleEndian(frame.AsSpan(4), id);
        for (int i = 0; i < body.Length; i++) frame[6 + i] = (byte)(body[i] ^ s_sharedKey[i % s_sharedKey.Length]);
        _line!.Send(frame);
    }
}
