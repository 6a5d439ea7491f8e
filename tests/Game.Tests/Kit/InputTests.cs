/*
 * Checks which directions GOU_SimpleInput tells of as keys go down and up. Step empties the one
 * shared list, runs a frame and gives that list back, so an expected mask belongs to this frame
 * alone and an empty list means that nothing changed.
 */
using System;
using System.Collections.Generic;
using Engine;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

public sealed class InputTests : IDisposable
{
    readonly SceneParts _scene = new();
    readonly List<int> _told = [];
    readonly GOU_SimpleInput _pad;

    public InputTests()
    {
        _pad = _scene.Add<GOU_SimpleInput>();
        _pad.onDirectionChanged += mask => _told.Add((int)mask);
        _scene.Appear();
    }

    public void Dispose()
    {
        // Both tests end with a key still held, so the keys are let go and a frame is run to
        // notice it.
        _scene.Host.Input.KeyUp('a');
        _scene.Host.Input.KeyUp('d');
        _scene.Host.Step(0.1);
        _scene.Dispose();
    }

    List<int> Step()
    {
        _told.Clear();
        _scene.Host.Step(0.1);
        return _told;
    }

    [Fact]
    public void Of_two_opposite_keys_the_one_pressed_last_counts_and_each_change_is_told_once()
    {
        _scene.Host.Input.KeyDown('a');
        Assert.Equal([0x404], Step());
        // 0x400 was there in the frame of the press alone, while 0x4 stays as long as the key is
        // held.
        Assert.Equal([0x4], Step());
        Assert.Equal([], Step());
        _scene.Host.Input.KeyDown('d');
        Assert.Equal([0x808], Step());
        Assert.Equal(new Vector3Int(1, 0, 0), _pad.direction);
        _scene.Host.Input.KeyUp('d');
        Assert.Equal([0x80004], Step());
        _told.Clear();
        _pad.enabled = false;
        // Who moves by what is held would walk on.
        Assert.Equal([0x40000], _told);
        Assert.Equal([], Step());
        _pad.enabled = true;
        Assert.Equal([0x4], Step());
    }

    [Fact]
    public void Pressed_in_the_same_frame_right_wins()
    {
        _scene.Host.Input.KeyDown('d');
        _scene.Host.Input.KeyDown('a');
        // Both press bits, 0x400 and 0x800, are told, but of the held ones 0x8 alone.
        Assert.Equal([0xc08], Step());
    }
}
