/*
 * Runs developer commands, either as text through Console.Run or by calling ConsoleCommands
 * directly, and checks their traces in the log, the stored preferences, the vibrator or the scene.
 * The constructor builds a small scene, a stand with a lamp below it, and switches on both the
 * debug log and the console. Dispose switches the log off again and destroys the stand, which
 * takes the lamp along.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Console = Engine.CommandRunner;

namespace PlumeGame.Tests.Development;

public sealed class ConsoleTests : IDisposable
{
    readonly GameObject _owner = new("stand"), _child = new("lamp");
    readonly LogNotes _log = new();

    public ConsoleTests()
    {
        TestHost.Get();
        NativeCore.CoreLibrary.Register();
        _child.transform.SetParent(_owner.transform);
        UDebug.enabled = Console.isAllowed = true;
    }

    public void Dispose()
    {
        UDebug.enabled = false;
        _log.Dispose();
        EngineObject.DestroyImmediate(_owner);
    }

    /// <summary>
    /// The cs.rscall line names this method as text. Its "1 abc null" arrives as the number 1, the
    /// string abc and a null, which gives "2 abc none".
    /// </summary>
    public static string Join(int number, string text, object? none) => $"{number + 1} {text} {none ?? "none"}";

    public static string Ask() => "no arguments";

    /// <summary>
    /// In UTF-8 an é takes the two bytes 0xc3 and 0xa9, so "aé" makes 3 bytes. The wctomb case
    /// converts only the first character of "éa" and makes 2.
    /// </summary>
    [Theory]
    [InlineData("crt.wcstombs aé", "wcstombs( 'aé' ) -> 3, (0x61('a'),0xc3('?'),0xa9('?'))")]
    [InlineData("crt.wctomb éa", "wctomb( mb, 'é' ) -> 2, (0xc3('?'),0xa9('?'))")]
    [InlineData("crt.setlocale lc_what null", "setlocale( LC_WHAT, 'NULL' ) -> ''")]
    [InlineData("cs.rscall PlumeGame.Tests.Development.ConsoleTests Join \"1 abc null\" \"\"", "-> '2 abc none'")]
    [InlineData("cs.rscall PlumeGame.Tests.Development.ConsoleTests Ask null \"\"", "-> 'no arguments'")]
    [InlineData("game.postprogress first", "parse number failed: 'first'")]
    [InlineData("engine.application.targetframerate 0", "-> -1")]
    [InlineData("native.echo hello", "native.echo -> 'hello'")]
    public void A_command_answers_in_the_log(string line, string answer)
    {
        List<string> printed = [];
        void Hear(string text, string stack, LogType type) => printed.Add(text);
        Application.logMessageReceived += Hear;
        Assert.Equal("", Console.Run(line));
        // One frame passes before the listening ends, so that an answer logged during it still
        // counts.
        TestHost.Get().Step(0.01);
        Application.logMessageReceived -= Hear;
        Assert.Contains(answer, string.Join('\n', _log.Messages.Concat(printed)));
    }

    /// <summary>
    /// Words that are no numbers give the pattern 0,50. Strengths follow the semicolon: 300 is cut
    /// to 255, -5 becomes -1, 0 becomes 1 and 128 stays. When their count differs from that of the
    /// timings, as with the single 7, the strengths are dropped.
    /// </summary>
    [Theory]
    [InlineData("Vibration.Waveform 100", "")]
    [InlineData("Vibration.Waveform \"one two\"", "0,50 ")]
    [InlineData("Vibration.WaveformX \"0,100,50,100;300,-5,0,128\"", "0,100,50,100 255,-1,1,128")]
    [InlineData("Vibration.WaveformX \"0,100,50;7\"", "0,100,50 ")]
    public void The_phone_can_be_felt(string line, string felt)
    {
        // The list of played effects is static and keeps those of earlier cases, so only what
        // comes after this count is compared.
        int before = Vibrator.Played.Count;
        Console.Run(line);
        Assert.Equal(
            felt,
            string.Concat(
                Vibrator.Played.Skip(before).Select(static effect => $"{string.Join(',', effect.Timings)} {string.Join(',', effect.Amplitudes ?? [])}")));
    }

    [Theory]
    [InlineData("host", "")]
    [InlineData(":7", "")]
    [InlineData("ws://host", "")]
    [InlineData("host : 7", "host 7")]
    [InlineData("ws://host:7", "ws://host 7")]
    public void The_next_login_goes_to_another_server(string address, string stored)
    {
        // Without this, a refused address would seem to be stored when an earlier case had left
        // its values.
        LocalPrefs.DeleteKey("LOGINSERVER_IP_OVERRIDE");
        LocalPrefs.DeleteKey("LOGINSERVER_PORT_OVERRIDE");
        ConsoleCommands.game_loginip(address);
        string port = LocalPrefs.HasKey("LOGINSERVER_PORT_OVERRIDE") ? $"{LocalPrefs.GetInt("LOGINSERVER_PORT_OVERRIDE")}" : "";
        Assert.Equal(stored, $"{LocalPrefs.GetString("LOGINSERVER_IP_OVERRIDE")} {port}".Trim());
        Assert.Equal(stored.Length > 0, PlumeGame.Login.LoginFlowBase.GetLoginIPAddressFromPrefs() is { ip: "host" or "ws://host", port: 7 });
    }

    [Fact]
    public void The_open_scene_can_be_walked_through()
    {
        // The path leads to the stand, then with "-lamp" to its child; an empty step prints where
        // it is. Two steps up leave the stand behind, so the next empty step finds nothing
        // selected.
        foreach (string step in (string[])["stand", "-lamp", "", "../", "../", "", "stand/nothing"]) ConsoleCommands.app_debug_go_select(step);
        Assert.Equal(
            ["Current GameObject: 'stand/lamp'", "Current GameObject is null.", "Target GameObject can't be found at path: 'stand/nothing'"],
            _log.Messages.Where(static line => line.Contains("GameObject")).Select(static line => line.Trim()));

        ConsoleCommands.app_debug_go_select("stand");
        var material = new Material(Shader.Find("Fernhollow/Unlit")!);
        var renderer = _owner.AddComponent<MeshRenderer>();
        renderer.sharedMaterial = material;
        ConsoleCommands.app_debug_go_dump();
        // Reading a renderer's own material would have replaced the shared one with a copy, so the
        // dump must leave this reference as it was.
        Assert.Same(material, renderer.sharedMaterial);
        ConsoleCommands.app_debug_dump_scene();
        Assert.Equal((1, 1), (_log.Count("shader = 'Fernhollow/Unlit'"), _log.Count("stand\n    lamp\n")));
    }

    [Fact]
    public void Debug_mode_counts_and_stays()
    {
        LocalPrefs.DeleteKey("APP_ENABLE_INGAMEDEBUGCONSOLE");
        PlayerPrefs.SetInt(RemoteConsole.OptInKey, 1);
        for (int i = 2; i < 4; i++)
        {
            ConsoleCommands.app_dbgmode(true);
            // With no stored value the first call writes 2 and the second 3, while the mode itself
            // stays 1 and there is still one remote console.
            Assert.Equal((i, 1), (LocalPrefs.GetInt("APP_ENABLE_INGAMEDEBUGCONSOLE"), LocalPrefs.GetInt("APP_DEBUGMODE")));
            Assert.Single(EngineObject.FindObjectsOfType<RemoteConsole>(true));
        }
        // A new remote console takes the place of the one that is asked for it.
        RemoteConsole console = EngineObject.FindObjectOfType<RemoteConsole>()!;
        // The command arrives through the very console that it replaces. The answer must still get
        // out whole, and frames have to pass while the test waits for it.
        using var asked = WebRequest.Post($"http://127.0.0.1:{console.port}/run?token={console.token}", new UploadHandler("app.dbgmode true"u8));
        asked.timeout = 10;
        asked.Send();
        while (!asked.isDone) TestHost.Get().Step(0.01);
        PlayerPrefs.DeleteKey(RemoteConsole.OptInKey);
        Assert.Equal((200, "text/plain; charset=utf-8"), (asked.responseCode, asked.GetResponseHeader("Content-Type")));
        // The old console is destroyed by now, which the engine's own comparison reports as null.
        Assert.True(console == null);
        ConsoleCommands.app_dbgmode(false);
        Assert.Equal((0, false), (LocalPrefs.GetInt("APP_ENABLE_INGAMEDEBUGCONSOLE"), LocalPrefs.HasKey("APP_DEBUGMODE")));
        // The receiver sits on the root node, which Dispose does not destroy, so it is removed by
        // hand.
        EngineObject.DestroyImmediate(Root.node!.GetComponent<ZUVovadar.GOU_RemoteFileReceiver>());
    }
}
