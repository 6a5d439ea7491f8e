using System;
using System.Buffers.Binary;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Net.Http;
using System.Threading;
using System.Threading.Tasks;
using Engine;
using NetProto;
using Player.Tests;
using Random = System.Random;

namespace Endurance;

/// <summary>A game server that sends many damaged messages after each right one. The game plays on, and names the messages that it cannot read.</summary>
sealed class HostileFrames(int seed)
{
    const int HeadSize = 6, PerFrame = 200, PlaySeconds = 10, LongestFrame = 3;

    /// <summary>Messages that rightly end the connection or the login: they are not sent.</summary>
    static readonly ushort[] s_final =
        [.. ((string[])["G2U_ClientMsgKey", "G2U_KickOut", "G2U_LoginFailed", "G2U_ReconectResult"]).Select(static name => MessageForms.ByName[name].Id)];
    static readonly ushort[] s_ids = [.. MessageForms.ById.Keys.Except(s_final), ushort.MaxValue];

    readonly Random _random = new(seed);
    int _sent;

    internal static IEnumerable<string> Run(int rounds, string only) =>
        Game.PlayAll(Enumerable.Range(0, rounds).Select(static i => ($"round {i}", i)), only, 1, static i => new HostileFrames(i).Play());

    List<string> Play()
    {
        List<string> faults = [];
        using var server = new ServerProcess();
        using var line = new Relay(server.Port + 1, Speak);
        using var player = new PlayerProcess();
        player.AllowConsole();
        Dictionary<string, string> hosts = server.HostNames;
        hosts["game.plume.test"] = hosts["game.plume.test:8010"] = line.Address;
        using var game = new PlayedGame(player, null, "--headless", "--account", "Ash",
            "--profile", player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts }));
        try
        {
            game.Arrive("Clearing");
            for (var clock = Stopwatch.StartNew(); clock.Elapsed.TotalSeconds < PlaySeconds; Thread.Sleep(50))
            {
                var frame = Stopwatch.StartNew();
                game.Ask("place");
                if (frame.Elapsed.TotalSeconds > LongestFrame) faults.Add($"a frame took {frame.Elapsed.TotalSeconds:0.0} s");
            }
            game.Leave("Clearing");
            game.Arrive("Pond");
        }
        catch (Exception failure) when (failure is InvalidOperationException or HttpRequestException)
        {
            faults.Add(failure.Message);
        }
        Console.WriteLine($"{_sent} damaged frames; the game told {game.Errors.Split('\n').Count(static line => line.StartsWith("[Net"))} errors");
        return [.. faults, .. Game.FindStumbles(game.Errors)];
    }

    async Task Speak(Stream server, Stream game)
    {
        byte[] head = new byte[HeadSize];
        while (true)
        {
            await server.ReadExactlyAsync(head);
            byte[] body = new byte[BinaryPrimitives.ReadInt32LittleEndian(head) - HeadSize];
            await server.ReadExactlyAsync(body);
            ushort id = BinaryPrimitives.ReadUInt16LittleEndian(head.AsSpan(4));
            await game.WriteAsync(Frame(id, body));
            if (s_final.Contains(id)) continue;
            for (int i = 0; i < PerFrame; i++)
            {
                await game.WriteAsync(Change(id, body));
                _sent++;
            }
        }
    }

    byte[] Change(ushort id, byte[] body) => _random.Next(4) switch
    {
        0 => Frame(id, Damage.Changed.Apply(body, _random)),
        1 => Frame(id, body[.._random.Next(body.Length + 1)]),
        2 => Frame(id, [.. body, .. Damage.Noise.Apply(new byte[_random.Next(300)], _random)]),
        _ => Frame(s_ids[_random.Next(s_ids.Length)], Damage.Noise.Apply(new byte[_random.Next(300)], _random)),
    };

    static byte[] Frame(ushort id, byte[] body)
    {
        byte[] frame = new byte[HeadSize + body.Length];
        BinaryPrimitives.WriteInt32LittleEndian(frame, frame.Length);
        BinaryPrimitives.WriteUInt16LittleEndian(frame.AsSpan(4), id);
        body.CopyTo(frame, HeadSize);
        return frame;
    }
}
