using System;
using Morvek.Base;
using ZUVovadar;
using EngineLogType = Engine.LogType;

namespace Launcher.Tests.Debugging;

public class DebuggerLogTests
{
    [Theory]
    [InlineData(EngineLogType.Log, "text", null, "text")]
    [InlineData(EngineLogType.Warning, "text", null, "text\nstack")]
    [InlineData(EngineLogType.Exception, "text", "cause", "text\ncause\nstack")]
    [InlineData(EngineLogType.Exception, null, "cause", "cause\nstack")]
    public void A_debugger_sees_the_cause_and_the_stack_of_a_failure(EngineLogType type, string? message, string? cause, string expected)
    {
        var args = new LogFile.EngineLogArgs { type = type, message = message, stackTrace = "stack", exception = cause == null ? null : new Exception(cause) };
        Assert.Equal(expected, GOU_EngineLogToDebuggerProxy.MakeText(args));
    }
}
