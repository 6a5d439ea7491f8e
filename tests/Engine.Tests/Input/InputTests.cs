namespace Engine.Tests;

public class InputTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void A_key_pressed_and_released_between_two_frames_shows_both_edges_once()
    {
        _host.Input.KeyDown('a');
        _host.Input.KeyUp('a');
        _host.Step(0.1);
        Assert.True(Input.GetKeyDown('a') && Input.GetKeyUp('a') && !Input.GetKey('a') && !Input.anyKey);

        _host.Step(0.1);
        Assert.False(Input.GetKeyDown('a') || Input.GetKeyUp('a') || Input.GetKey('a'));
    }

    [Fact]
    public void The_first_finger_is_the_pointer_but_no_key()
    {
        _host.Input.Touch(7, TouchPhase.Began, new Vector2(10, 20));
        _host.Input.Touch(8, TouchPhase.Began, new Vector2(1, 1));
        _host.Step(0.1);
        Assert.True(Input.GetPointerDown() && Input.GetPointer() && !Input.anyKey);
        Assert.Equal((2, new Vector2(10, 20)), (Input.touchCount, Input.pointerPosition));

        _host.Input.Touch(7, TouchPhase.Ended, new Vector2(11, 20));
        _host.Input.Touch(8, TouchPhase.Ended, new Vector2(1, 1));
        _host.Step(0.1);
        Assert.True(Input.GetPointerUp() && !Input.GetPointer());
        Assert.Equal(TouchPhase.Ended, Input.GetTouch(0).phase);

        _host.Step(0.1);
        Assert.Equal(0, Input.touchCount);
    }

    [Fact]
    public void A_quick_tap_is_seen_as_begun_and_then_as_ended()
    {
        _host.Input.Touch(1, TouchPhase.Began, default);
        _host.Input.Touch(1, TouchPhase.Ended, default);
        _host.Step(0.1);
        Assert.True(Input.GetPointerDown() && Input.GetPointerUp());
        Assert.Equal(TouchPhase.Began, Input.GetTouch(0).phase);

        _host.Step(0.1);
        Assert.Equal(TouchPhase.Ended, Input.GetTouch(0).phase);
        _host.Step(0.1);
        Assert.Equal(0, Input.touchCount);
    }
}
