/*
 * Checks which engine log messages reach the log file and how engine calls are judged by the
 * messages they cause. The constructor registers the forwarding callback, and LogNotes collects
 * what arrives until Dispose. Errors, assertions and exceptions are forwarded, plain messages and
 * warnings aren't. Checked calls catch the messages of the wrapped action and turn them into a
 * result.
 */
using System;
using System.Collections.Generic;
using System.Threading;
using Engine;
using Morvek.Base;

public sealed class LogForwardingTests : IDisposable
{
    readonly LogNotes _log = new();

    public LogForwardingTests()
    {
        EngineUtils.RegisterLogCallback();
        // The second registration must have no effect, or the errors below would arrive twice.
        EngineUtils.RegisterLogCallback();
    }

    public void Dispose() => _log.Dispose();

    [Fact]
    public void Errors_of_the_engine_reach_the_log_file_once()
    {
        // Throws on the messages it receives; this must neither stop the forwarding nor show up in
        // the log.
        Application.LogCallback faulty = static (_, _, _) => throw new InvalidOperationException();
        EngineUtils.LogCallbackThreaded += faulty;
        Debug.Log("log");
        Debug.LogWarning("warning");
        Debug.LogError("error");
        Debug.LogException(new FormatException("exception"));
        // The scope silences the current thread only, so the assertion from the other thread still
        // arrives while "silent" doesn't.
        using (EngineUtils.DisableLogCallbackScope())
        {
            Debug.LogError("silent");
            var other = new Thread(static () => Debug.LogAssertion("other thread"));
            other.Start();
            other.Join();
        }
        EngineUtils.LogCallbackThreaded -= faulty;

        Assert.Equal(["error", "FormatException: exception", "other thread"], _log.Messages);
        Assert.Equal([false, true, false], _log.Entries.ConvertAll(static entry => entry.uncaught));
        Assert.All(_log.Entries, static entry => Assert.Equal(2, entry.fromEngineCallback));
    }

    [Fact]
    public void Error_carries_the_regions_of_code_that_ran()
    {
        var console = new List<string>();
        Application.LogCallback note = (text, _, type) => console.Add($"{type} {text}");
        Application.logMessageReceived += note;
        // The error is raised while the scope is open, so a warning naming its file and line goes
        // to the console. Warnings aren't forwarded, which leaves one entry in the log.
        using (new FunctionCallStackScope("Load", "Level.cs", 12)) Debug.LogError("error");
        Application.logMessageReceived -= note;
        Assert.Contains(console, static line => line.StartsWith("Warning <Extra stacktrace for below error>: ") && line.Contains("Level.cs:(12)"));
        Assert.Single(_log.Entries);
    }

    [Theory]
    [InlineData(LogType.Log, LogType.Error, true)]
    [InlineData(LogType.Assert, LogType.Error, false)]
    [InlineData(LogType.Error, LogType.Warning, true)]
    public void Checked_call_fails_by_errors_not_by_other_messages(LogType message, LogType counted, bool isFine)
    {
        Assert.Equal(isFine, EngineUtils.CheckEngineAPICall(() => Debug.LogFormat(message, LogOption.None, "{0}", "message"), counted, 1 << (int)LogType.Log));
        Assert.Equal((isFine, 7), EngineUtils.CheckEngineAPIRCall(() => { Debug.LogFormat(message, LogOption.None, "{0}", "message"); return 7; }, counted, 0));
        // The last argument of the checked call is a mask of types that go on to the log. The
        // first call lets Log through and the second, with 0, nothing, hence one entry for Log and
        // none for the others.
        Assert.Equal(message == LogType.Log ? 1 : 0, _log.Messages.FindAll(static message => message == "message\n").Count);
    }

    [Fact]
    public void Exception_fails_a_checked_call_of_any_kind()
    {
        // An exception counts as failure whatever type is counted, and the result is the default
        // value. A missing action counts as success.
        Assert.Equal((false, 0), EngineUtils.CheckEngineAPIRCall<int>(static () => throw new FormatException(), LogType.Warning, 0));
        Assert.True(EngineUtils.CheckEngineAPICall(null, LogType.Error, 0));
    }
}
