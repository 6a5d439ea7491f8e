/*
 * Checks the colour effects that a model's state machine lays over its material: their order,
 * their end, and how they mix with tint, fades and colours written from outside. A test starts
 * effects on the machine of a fresh ModelStage, moves time on with Step or Update, and compares
 * the shown colour with s_source times the expected factors. Colours are worked out from the
 * shared material in each frame, so factors must not pile up. One test changes the shared UConfig
 * and has to put its values back.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx.MatFX;

namespace Morvek.Pylonix.Tests.MaterialEffects;

public sealed class ColorModifierTests : IDisposable
{
    /// <summary>
    /// Has to equal the colour of the stage's shared material, as all expected colours are
    /// multiples of it.
    /// </summary>
    static readonly Color s_source = new(0.8f, 0.6f, 0.4f, 1);
    readonly ModelStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void Modifiers_run_by_priority_and_scale_the_shared_colour_once_in_every_frame()
    {
        int frost = _stage.Machine.StartColorFX(ColorFX.Frozen);
        AssertNear(s_source * new Color(0.5f, 0.7f, 1, 1));
        // A frost that already runs is not started twice: the answer is 0, and no id is used up,
        // as the poison's id is the next one.
        Assert.Equal(0, _stage.Machine.StartColorFX(ColorFX.Frozen));
        Assert.Equal(frost + 1, _stage.Machine.StartColorFX(ColorFX.Poisoned));
        AssertNear(s_source * new Color(0.3f, 0.7f, 0.16f, 1));
        // Three more frames must change nothing. If each frame scaled the last result, red would
        // fall from 0.8 * 0.3 = 0.24 to 0.072 after one of them.
        _stage.Step(3, 0.01);
        AssertNear(s_source * new Color(0.3f, 0.7f, 0.16f, 1));
        _stage.Machine.StartColorFX(ColorFX.Blink);
        _stage.Machine.StartColorFX(ColorFX.Blink);
        // Flashes do add up, and they stand first although they were started last, because the
        // list is kept in order of priority.
        Assert.Equal([ColorFX.Blink, ColorFX.Blink, ColorFX.Frozen, ColorFX.Poisoned], _stage.Machine.colorFXs!.Select(static modifier => modifier.type));
        Assert.True(_stage.Machine.StopColorFX(frost));
        Assert.True(_stage.Machine.StopColorFX(ColorFX.Blink));
        Assert.False(_stage.Machine.StopColorFX(frost));
        // Of four effects one went by its id and both flashes by their type, which leaves the
        // poison.
        Assert.Equal(1, _stage.Machine.addonsCount);
    }

    [Fact]
    public void A_fading_model_keeps_its_alpha_and_its_tint_under_a_modifier()
    {
        _stage.Machine.SetTintColor(new Color(1, 0.5f, 1, 1));
        _stage.Machine.TryTransTo(StateId.FadeOut, null);
        _stage.Machine.StartColorFX(ColorFX.Frozen);
        // One second is half of the two-second fade, so alpha is 0.5; green is scaled by tint and
        // frost, 0.5 * 0.7 = 0.35.
        _stage.Step(4, 0.25);
        AssertNear(s_source * new Color(0.5f, 0.35f, 1, 0.5f));
    }

    [Fact]
    public void Colours_that_the_game_writes_itself_are_kept_under_a_modifier_in_that_frame()
    {
        _stage.Machine.StartColorFX(ColorFX.Frozen);
        _stage.Host.Step(0.1);
        Assert.True(_stage.Machine.UpdateColorModFrame());
        _stage.Machine.CommitPropsToShaders(new Color(0, 0, 0, 0.5f), ColorFieldMask.A, ColorModifyType.Modulate, -1, false, ColorSourceType.Original);
        // Updates of no length stay in the same frame: the alpha of 0.5 written above must survive
        // them, with the frost on top.
        for (int i = 0; i < 2; i++) _stage.Machine.Update(0);
        AssertNear(s_source * new Color(0.5f, 0.7f, 1, 0.5f));
        Assert.Equal(_stage.Color, PropGetter<Color>.Invoke(_stage.Shown, ShaderFactory._Color));
        Assert.False(_stage.Machine.UpdateColorModFrame());
        _stage.Step(1, 0.1);
        AssertNear(s_source * new Color(0.5f, 0.7f, 1, 1));
    }

    [Fact]
    public void A_flash_ends_by_itself_and_a_flicker_does_not()
    {
        _stage.Machine.StartColorFX(ColorFX.Flickering);
        _stage.Machine.StartColorFX(ColorFX.Blink);
        _stage.Step(1, 0.25);
        Assert.Equal(2, _stage.Machine.addonsCount);
        _stage.Step(4, 0.25);
        Assert.Equal([ColorFX.Flickering], _stage.Machine.colorFXs!.Select(static modifier => modifier.type));
        // An effect keeps the model from resting.
        _stage.Step(24, 0.25);
        Assert.Equal(StateId.Normal, _stage.State);
        Assert.True(_stage.Machine.StopAllColorFX());
        // The colour is back without a step, while the state needs the following 6 seconds to come
        // to rest.
        AssertNear(s_source);
        _stage.Step(24, 0.25);
        Assert.Equal((StateId.None, false), (_stage.State, _stage.Machine.dirty));
    }

    [Fact]
    public void After_a_flash_the_model_has_its_colour_at_once_and_the_next_one_follows_the_settings()
    {
        UConfig settings = UConfig.sharedInstance!;
        try
        {
            foreach ((float seconds, float power) in ((float, float)[])[(1, 1), (0.5f, 3)])
            {
                settings.SetValue("Monster_Blink_Time", seconds);
                settings.SetValue("Monster_Blink_Power", power);
                _stage.Machine.StartColorFX(ColorFX.Blink);
                _stage.Step(2, seconds / 4);
                // Two quarter steps reach the middle of the flash, where the factor is a quarter
                // of the power: 0.25 for a power of 1, 0.75 for 3.
                AssertNear(s_source * new Color(power / 4, power / 4, power / 4, 1));
                _stage.Step(2, seconds / 4);
                AssertNear(s_source);
            }
        }
        finally
        {
            // The settings are shared by the whole process, so later tests would flash differently
            // if these stayed changed.
            settings.SetValue("Monster_Blink_Time", 1f);
            settings.SetValue("Monster_Blink_Power", 1f);
        }
    }

    [Fact]
    public void A_running_modifier_allocates_nothing()
    {
        _stage.Machine.StartColorFX(ColorFX.Flickering);
        _stage.Machine.StartColorFX(ColorFX.Poisoned);
        // A warm-up, so that what is allocated only once is not counted below.
        for (int i = 0; i < 100; i++) _stage.Machine.Update(0.01f);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++) _stage.Machine.Update(0.01f);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Theory]
    [InlineData(ColorFieldMask.A, ColorModifyType.Modulate, 0.2f, 0.5f)]
    [InlineData(ColorFieldMask.RGBA, ColorModifyType.Add, 0.7f, 1.5f)]
    [InlineData(ColorFieldMask.RGB, ColorModifyType.Replace, 0.5f, 1)]
    public void Colours_are_combined_in_the_channels_of_the_mask(ColorFieldMask mask, ColorModifyType type, float red, float alpha)
    {
        // Channels outside the mask keep the first colour: A with Modulate leaves red at 0.2 and
        // gives 1 * 0.5 = 0.5 for alpha. Add does not clamp, so alpha may reach 1.5.
        Color combined = ShaderFactory.CombineColor(new Color(0.2f, 0, 0, 1), new Color(0.5f, 0, 0, 0.5f), type, mask);
        Assert.Equal((red, alpha), (combined.r, combined.a));
    }

    void AssertNear(Color expected)
    {
        Color seen = _stage.Color;
        // The differences of all four channels are summed, so the limit holds for the colour as a
        // whole; a NaN fails too.
        Assert.True(MathF.Abs(seen.r - expected.r) + MathF.Abs(seen.g - expected.g) + MathF.Abs(seen.b - expected.b) + MathF.Abs(seen.a - expected.a) < 1e-4,
            $"{seen} instead of {expected}");
    }
}
