/*
 * Checks the console side of UDebug: levels, counters, colours and failure reports. Note collects
 * what reaches the engine's log event, while LogNotes gives a second view of the messages in some
 * tests. Level, switch and counters are static, so the constructor brings them to a known state
 * before it subscribes, and Dispose unsubscribes and restores the former switch.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;

public sealed class ConsoleLogTests : IDisposable
{
    readonly List<(LogType type, string text, string stack)> _console = [];
    readonly bool _enabled = UDebug.enabled;

    public ConsoleLogTests()
    {
        TestHost.Get();
        _ = ULogFile.Shared.instance;
        UDebug.SetEnable(true, false);
        UDebug.ClearLogCounter();
        Application.logMessageReceivedThreaded += Note;
    }

    public void Dispose()
    {
        Application.logMessageReceivedThreaded -= Note;
        UDebug.SetEnable(_enabled, false);
        UDebug.ClearLogCounter();
    }

    void Note(string text, string stack, LogType type)
    {
        // Lines that LogNotes assigns to a module are left out, so that the tests compare what
        // they have caused themselves.
        if (!LogNotes.IsModule(text)) _console.Add((type, text, stack));
    }

    /// <summary>
    /// The number says how many of log, warning, error and exception get through, in that order.
    /// LogWarning therefore lets plain logs and warnings pass and silences errors, and exceptions
    /// are heard at Full only.
    /// </summary>
    [Theory]
    [InlineData(UDebug.LogLevel.Full, 4)]
    [InlineData(UDebug.LogLevel.LogError, 3)]
    [InlineData(UDebug.LogLevel.LogWarning, 2)]
    [InlineData(UDebug.LogLevel.None, 0)]
    public void Level_silences_what_lies_above_it_and_everything_counts(UDebug.LogLevel level, int heard)
    {
        UDebug.logLevel = level;
        UDebug.Log("{braces}");
        UDebug.LogWarning("{braces}");
        UDebug.LogError("{braces}");
        UDebug.LogException(new FormatException("{braces}"));
        // This call neither prints nor counts: errorCount is 1 after two calls of LogError. The
        // other counters rise even at None, where nothing is heard.
        UDebug.LogError("{0}", "forms with a format are switched off");

        Assert.Equal(new[] { LogType.Log, LogType.Warning, LogType.Error, LogType.Exception }[..heard], _console.Select(line => line.type));
        Assert.Equal((1, 1, 1), (UDebug.warningCount, UDebug.errorCount, UDebug.exceptionCount));
        Assert.Equal((level, level != UDebug.LogLevel.None), (UDebug.logLevel, UDebug.enabled));
    }

    [Fact]
    public void Switch_tells_its_former_state_and_notes_changes()
    {
        using var log = new LogNotes();
        // The result is the state before the call. A note needs both a real change and true as the
        // second argument: the first call changes nothing, the second asks for no note, so the
        // third gives the single message.
        Assert.True(UDebug.SetEnable(true, true));
        Assert.True(UDebug.SetEnable(false, false));
        Assert.False(UDebug.SetEnable(true, true));

        Assert.Equal(["<color=#FF0000FF>UDebug.enabled = true</color>"], log.Messages);
        Assert.Equal(UDebug.LogLevel.Full, UDebug.logLevel);
    }

    [Fact]
    public void Colours_nest_and_unknown_ones_are_none()
    {
        string same = new('x', 3);
        // Without arguments or a colour the very same string must come back, not an equal copy.
        Assert.Same(same, UDebug.SafeFormat(same));
        using (UDebug.ChangeColor(ColorIndex.Red))
        {
            // An index outside the palette means no colour at all, not the outer red, which
            // returns when the inner scope ends.
            using (UDebug.ChangeColor((ColorIndex)20)) Assert.Equal("1", UDebug.SafeFormat("{0}", 1));
            Assert.Equal("<color=#FF0000FF>1-2</color>", UDebug.SafeFormat("{0}-{1}", 1, 2));
            // A placeholder without an argument leaves the text unformatted instead of throwing.
            Assert.Equal("<color=#FF0000FF>{3}</color>", UDebug.SafeFormat("{3}", 1, 2));
        }
        Assert.Equal(ColorIndex.Default, UDebug.color);
    }

    [Fact]
    public void Print_ignores_the_switch_and_shows_who_called_only_in_debug_mode()
    {
        UDebug.Print("a {0}", 1);
        UDebug.SetEnable(false, false);
        UDebug.Print("a {0}", 1);

        Assert.All(_console, line => Assert.Equal("a 1", line.text));
        // The stack has to begin with the calling test, so frames of the logging code itself must
        // not come first.
        Assert.StartsWith($"Void {nameof(Print_ignores_the_switch_and_shows_who_called_only_in_debug_mode)}()(at ", _console[0].stack);
        Assert.Equal("", _console[1].stack);
    }

    [Fact]
    public void Failed_ensure_is_reported_with_its_place_also_while_the_console_is_off()
    {
        UDebug.SetEnable(false, false);
        using var log = new LogNotes();
        Assert.True(UDebug.Ensure(true, "fine"));
        Assert.False(UDebug.Ensure(false, LazyFormatedString.Create("{0} left", 3), "Open", "Reader", 7));
        // Without a member name the result is still false, but the failure adds no message and no
        // console line.
        Assert.False(UDebug.Ensure(false, "no place", null!));

        Assert.Equal(["Assertion failed!\n3 left\nOpen(at Reader: 7)\n"], log.Messages);
        Assert.Equal([LogType.Exception], _console.Select(line => line.type));
        UDebug.Assert(false);
        Assert.Equal((1, 0), (UDebug.failCount, UDebug.errorCount));
    }

    [Fact]
    public void Palette_becomes_tags()
    {
        Assert.Equal("<color=#808080FF>", ColorHelper.GetColorHTML(ColorIndex.Grey));
        Assert.Equal("<color=#FFEB04FF>", ColorHelper.GetColorHTML(ColorIndex.Yellow));
        Assert.Equal("<color=#808000FF>", ColorHelper.GetColorHTML(ColorIndex.Olive));
        Assert.Equal("<color=#00000000>", ColorHelper.GetColorHTML(ColorIndex.Clear));
        // White has all 32 bits set, which is -1 as a signed integer.
        Assert.Equal(-1, ColorHelper.ColorToInt(Color.white));
        Assert.Equal("8FBC8BFF", ColorHelper.EncodeColor32(DrawingColor.DarkSeaGreen));
    }
}
