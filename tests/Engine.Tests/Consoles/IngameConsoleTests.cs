/*
 * Drives the in-game console by simulated keys and reads what its text component shows. Press and
 * Type queue input and then step one frame, after which the tests look at the text and at what
 * Input still reports to the game. Each test has its own console object, destroyed in Dispose.
 */
namespace Engine.Tests.Consoles;

public sealed class IngameConsoleTests : System.IDisposable
{
    /// <summary>
    /// Comes before the console, as field initializers run in order and the host should exist when
    /// the object is made.
    /// </summary>
    readonly HeadlessHost _host = TestHost.Get();
    readonly IngameConsole _console = new GameObject("tools").AddComponent<IngameConsole>();

    /// <summary>
    /// Searched for at each use, because a closed console has no text component to find.
    /// </summary>
    Engine.Text Shown => _console.GetComponentInChildren<Engine.Text>()!;

    public IngameConsoleTests() => CommandRunner.isAllowed = true;

    public void Dispose() => EngineObject.DestroyImmediate(_console.gameObject);

    void Press(int key)
    {
        _host.Input.KeyDown(key);
        _host.Input.KeyUp(key);
        _host.Step(0.1);
    }

    /// <summary>
    /// The letters arrive as text, and then the last one as a key too, so that GetKeyDown can be
    /// asked about it. The text must not be empty.
    /// </summary>
    void Type(string text)
    {
        foreach (char letter in text) _host.Input.Type(letter.ToString());
        Press(text[^1]);
    }

    [Fact]
    public void It_is_seen_each_time_it_opens_and_has_the_keys_then()
    {
        for (int i = 0; i < 3; i++)
        {
            Press('`');
            Assert.True(_console.isOpen && Shown != null);
            Type("nonsense");
            // The last letter of "nonsense" was pressed in this frame, but the open console keeps
            // it from the game.
            Assert.False(Input.GetKeyDown('e') || Input.anyKey);
            Press(Key.Return);
            Assert.Contains("> nonsense\nThere is no command 'nonsense'\n> _", Shown!.text);
            Press('`');
            Assert.False(_console.isOpen || Shown != null);
            Type("e");
            Assert.True(Input.GetKeyDown('e'));
        }
    }

    [Fact]
    public void It_shows_messages_without_their_stacks()
    {
        Press('`');
        Debug.Log(LogType.Log, "answer", "in some method");
        Debug.LogError("broken");
        Assert.EndsWith("answer\nError: broken\n> _", Shown.text);
        // A field that is switched off or destroyed keeps the keys from nobody.
        _console.enabled = false;
        Type("e");
        Assert.True(Input.GetKeyDown('e'));
    }

    [Fact]
    public void Page_keys_lead_to_lines_that_have_left_the_screen()
    {
        Press('`');
        for (int i = 0; i < 40; i++) Debug.Log($"line {i}.");
        Assert.DoesNotContain("line 0.", Shown.text);
        for (int i = 0; i < 20; i++) Press(Key.PageUp);
        Assert.Contains("line 0.", Shown.text);
        Assert.DoesNotContain("line 39.", Shown.text);
        for (int i = 0; i < 20; i++) Press(Key.PageDown);
        Assert.Contains("line 39.", Shown.text);
    }
}
