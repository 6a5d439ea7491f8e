/*
 * Puts SDL events in the queue and checks what the game makes of them once _host.Step has run a
 * frame. Tests therefore push first, step next and assert last. They share the host from
 * WindowHost, so each has to undo what it changes: Dispose destroys the test's object, and the
 * tests themselves release keys, remove handlers and reset the frame rate.
 */
using System;
using System.Collections.Generic;
using System.Threading;
using Engine;
using Engine.Desktop;
using SDL;
using static SDL.SDL3;

namespace Player.Tests;

public sealed unsafe class WindowTests : IDisposable
{
    readonly DesktopHost _host = WindowHost.Get();
    readonly GameObject _object = new("listener");

    public void Dispose() => EngineObject.DestroyImmediate(_object);

    sealed class Listener : Behaviour
    {
        internal readonly List<string> Log = [];
        /// <summary>
        /// Runs inside the pause message, the one moment at which a test can act while its own
        /// thread is still within Step.
        /// </summary>
        internal Action? Rests;

        void OnApplicationPause(bool paused)
        {
            Log.Add($"pause {paused}");
            if (paused) Rests?.Invoke();
        }

        void OnApplicationFocus(bool focused) => Log.Add($"focus {focused}");
    }

    [Theory]
    [InlineData(SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED, SDL_EventType.SDL_EVENT_WINDOW_RESTORED)]
    [InlineData(SDL_EventType.SDL_EVENT_WINDOW_OCCLUDED, SDL_EventType.SDL_EVENT_WINDOW_EXPOSED)]
    public void A_hidden_window_lets_the_game_rest_until_it_is_shown_again(SDL_EventType hides, SDL_EventType shows)
    {
        // The game asks for it, but the device is a phone.
        Assert.True(Application.runInBackground);
        var listener = _object.AddComponent<Listener>();
        _host.Step();
        // Whatever the new component heard in its first frame is dropped, so that the log holds
        // only what the events below cause.
        listener.Log.Clear();

        Push(SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST);
        Push(hides);
        using var later = new Timer(_ => Push(shows));
        // The timer has no due time until the pause arrives, so the full 300 ms fall into the
        // rest. The event that ends it comes from another thread.
        listener.Rests = () => later.Change(300, Timeout.Infinite);
        _host.Step();
        _host.Step();

        Assert.Equal(["focus False", "pause True", "pause False"], listener.Log);
        // The rest of 0.3 s must show up in a single frame; had frames gone on meanwhile, this
        // would be far smaller.
        Assert.True(Time.unscaledDeltaTime > 0.2f);
    }

    [Fact]
    public void Closing_the_window_asks_the_game_which_may_refuse()
    {
        int asked = 0;
        // False, a refusal, for the first six calls, while asked goes from 0 to 5, and true from
        // the seventh on.
        Func<bool> refuse = () => asked++ > 5;
        Application.wantsToQuit += refuse;
        Push(SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED);
        Assert.True(_host.Step());
        // A second frame shows that one request is put to the game just once.
        Assert.True(_host.Step());
        Application.wantsToQuit -= refuse;
        Assert.Equal(1, asked);
    }

    [Fact]
    public void Keys_and_pointer_reach_the_game_in_its_own_numbers_and_pixels()
    {
        var key = new SDL_Event { key = { type = SDL_EventType.SDL_EVENT_KEY_DOWN, key = SDL_Keycode.SDLK_LEFT, down = true } };
        SDL_PushEvent(&key);
        var motion = new SDL_Event { motion = { type = SDL_EventType.SDL_EVENT_MOUSE_MOTION, x = 10, y = 20 } };
        SDL_PushEvent(&motion);
        _host.Step();
        Assert.True(Input.GetKeyDown(Key.Left));
        // SDL counts y from the top, the game from the bottom: at a height of 180, 20 becomes 160.
        Assert.Equal(new Vector2(10, Screen.height - 20), Input.pointerPosition);

        // Only the type changes and down stays true, so it is the type that marks the release.
        key.key.type = SDL_EventType.SDL_EVENT_KEY_UP;
        SDL_PushEvent(&key);
        _host.Step();
        Assert.True(Input.GetKeyUp(Key.Left) && !Input.anyKey);
    }

    /// <summary>They would make words of the keys with which the hero walks.</summary>
    [Fact]
    public void Input_methods_hear_the_keys_only_while_the_player_types()
    {
        int count;
        SDL_Window** windows = SDL_GetWindows(&count);
        SDL_Window* window = windows[0];
        // The array belongs to the caller and is freed here; the window it pointed to lives on.
        SDL_free(windows);
        var field = _object.AddComponent<InputField>();
        _host.Step();
        Assert.False(SDL_TextInputActive(window));

        // Whoever still runs when the field opens writes no steps into it.
        for (int i = 0; i < 2; i++) _host.Input.KeyDown('w');
        _host.Step();
        field.ActivateInputField();
        _host.Step();
        // The field is open, but 'w' is still held, and text input waits for its release.
        Assert.False(SDL_TextInputActive(window));
        _host.Input.KeyUp('w');
        for (int i = 0; i < 2; i++) _host.Step();
        Assert.True(SDL_TextInputActive(window));

        // The event carries only a pointer, so the bytes must stay pinned until Step has read
        // them.
        fixed (byte* composed = "n\U00020000hao"u8)
        {
            var editing = new SDL_Event { edit = { type = SDL_EventType.SDL_EVENT_TEXT_EDITING, text = composed, start = 2 } };
            SDL_PushEvent(&editing);
            _host.Step();
        }
        // SDL's start of 2 counts whole characters, while the caret counts UTF-16 units: one for
        // 'n' and two for U+20000 make 3.
        Assert.Equal(("n\U00020000hao", 3), (Input.composition, Input.compositionCaret));
        field.DeactivateInputField();
        _host.Step();
        Assert.False(SDL_TextInputActive(window));
        Assert.Equal("", Input.composition);
    }

    [Fact]
    public void A_steady_frame_of_the_game_allocates_nothing()
    {
        // Allows one allocating frame for each second begun: if the 600 frames take 2.4 s, up to 3
        // may allocate.
        const float SecondsPerEvent = 1;
        Application.targetFrameRate = 10_000;
        // The music has faded in by then, and all particles fly.
        for (float settled = Time.realtimeSinceStartup + 6; Time.realtimeSinceStartup < settled;) _host.Step();

        float start = Time.realtimeSinceStartup;
        int allocating = 0;
        for (int i = 0; i < 600; i++)
        {
            // Counts this thread alone, so work on other threads doesn't disturb the result.
            long before = GC.GetAllocatedBytesForCurrentThread();
            _host.Step();
            if (GC.GetAllocatedBytesForCurrentThread() != before) allocating++;
        }
        Application.targetFrameRate = -1;

        // A new line of text, a sound that begins anew, a sweep of the pools: each needs memory in one frame, and comes every few seconds.
        Assert.InRange(allocating, 0, MathF.Ceiling((Time.realtimeSinceStartup - start) / SecondsPerEvent));
    }

    static void Push(SDL_EventType type)
    {
        var pushed = new SDL_Event { window = { type = type } };
        SDL_PushEvent(&pushed);
    }
}
