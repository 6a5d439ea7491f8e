/*
 * Runs commands through CommandRunner directly and through the HTTP server of RemoteConsole. The
 * nested Commands class supplies methods that are found by their attributes: some answer, some
 * throw, and one route breaks its own connection. CommandRunner.isAllowed is static, so the
 * constructor switches it on before each test.
 */
using System;
using System.Net.Sockets;

namespace Engine.Tests;

public class ConsoleTests
{
    readonly HeadlessHost _host = TestHost.Get();

    public ConsoleTests() => CommandRunner.isAllowed = true;

    static class Commands
    {
        [ConsoleMethod("test.add", "Adds")]
        public static int Add(int a, int b) => a + b;

        [ConsoleMethod("test.fail")]
        public static void Fail(string text, bool loud) => throw new InvalidOperationException(loud ? text.ToUpperInvariant() : text);

        /// <summary>
        /// Reflection wraps the exception of Fail in another one; the answer must still show the
        /// inner message, "why".
        /// </summary>
        [ConsoleMethod("test.call")]
        public static void Call() => typeof(Commands).GetMethod(nameof(Fail))!.Invoke(null, ["why", false]);

        /// <summary>
        /// With TakesLine the rest of the line arrives as one text, with its quotes and double
        /// spaces kept and only the blanks around it removed.
        /// </summary>
        [ConsoleMethod("test.line", TakesLine = true)]
        static string Repeat(string line) => $"[{line}]";

        /// <summary>
        /// Aborts the response before it throws, so the server can send no error over this
        /// connection and has to get over the failure by itself.
        /// </summary>
        [Route("/test/cut")]
        public static void Cut(RouteContext context)
        {
            context.response.Abort();
            throw new InvalidOperationException("the request is no HTTP");
        }
    }

    [Theory]
    [InlineData("test.add 2 3", "5")]
    [InlineData("TEST.ADD 2", "'TEST.ADD' takes a (Int32), b (Int32)")]
    [InlineData("test.add 2 x", "'x' is no Int32 for b")]
    [InlineData("test.fail \"two words\" on", "test.fail failed: TWO WORDS")]
    [InlineData("test.call", "test.call failed: why")]
    [InlineData(" test.line  say(\"a  b\") ", "[say(\"a  b\")]")]
    [InlineData("press Upp", "There is no key 'Upp'")]
    [InlineData("nothing", "There is no command 'nothing'")]
    [InlineData("  ", "")]
    public void Commands_are_parsed_and_their_failures_shown(string line, string answer) => Assert.Equal(answer, CommandRunner.Run(line));

    [Fact]
    public void Without_a_console_that_somebody_has_switched_on_no_command_runs()
    {
        CommandRunner.isAllowed = false;
        Assert.Equal("Commands are run only where a console has been switched on", CommandRunner.Run("test.add 2 3"));
    }

    [Fact]
    public void The_remote_console_wants_its_token_and_goes_on_after_a_connection_that_broke()
    {
        using var stage = new Stage();
        // The key has to be set when the component is added. It is deleted right after, so that
        // the opt-in does not stay in the preferences.
        PlayerPrefs.SetInt(RemoteConsole.OptInKey, 1);
        var console = stage.Add<RemoteConsole>();
        PlayerPrefs.DeleteKey(RemoteConsole.OptInKey);
        using (var cut = WebRequest.Get($"http://127.0.0.1:{console.port}/test/cut?token={console.token}"))
        {
            // How this request ends is not checked; it only has to end before the server is asked
            // again.
            cut.Send();
            while (!cut.isDone) _host.Step(0.01);
        }
        // Strangers who never send what they have announced keep nobody waiting.
        var strangers = new TcpClient[8];
        for (int i = 0; i < strangers.Length; i++)
        {
            strangers[i] = new TcpClient("127.0.0.1", console.port);
            strangers[i].Client.Send("POST /run HTTP/1.1\r\nHost: 127.0.0.1\r\nContent-Length: 9\r\n\r\n"u8);
        }
        // Without the token the answer is 401 and its body is not compared; with it the command
        // runs and gives 1 + 1 = 2.
        foreach (var (token, code, answer) in new[] { ("", 401, null), (console.token, 200, "2") })
        {
            using var request = WebRequest.Post($"http://127.0.0.1:{console.port}/run?token={token}", new UploadHandler("test.add 1 1"u8));
            // Ends a request that the strangers hold up, so that the test fails instead of waiting
            // on.
            request.timeout = 5;
            request.Send();
            while (!request.isDone) _host.Step(0.01);
            Assert.Equal(code, request.responseCode);
            if (answer != null) Assert.Equal(answer, request.downloadHandler!.text);
        }
        Array.ForEach(strangers, static stranger => stranger.Dispose());
    }
}
