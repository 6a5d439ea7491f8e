namespace Engine.Tests;

public class CurveTests
{
    static readonly AnimationCurve s_rolloff = new(new(0.4f, 1), new(0.85f, 0.15f, -1, -1), new(1, 0.1f));

    [Theory]
    [InlineData(0.2f, 1)]
    [InlineData(0.6f, 0.69492f)]
    [InlineData(0.85f, 0.15f)]
    [InlineData(2, 0.1f)]
    [InlineData(float.NaN, 1)]
    public void Values_between_and_outside_keys(float time, float expected) => Assert.Equal(expected, s_rolloff.Evaluate(time), 1e-5f);

    [Theory]
    [InlineData(WrapMode.Loop, 2.25f, 0.25f)]
    [InlineData(WrapMode.PingPong, 1.25f, 0.75f)]
    [InlineData(WrapMode.PingPong, 2.25f, 0.25f)]
    [InlineData(WrapMode.PingPong, -0.25f, 0.25f)]
    [InlineData(WrapMode.Loop, -0.25f, 0.75f)]
    [InlineData(WrapMode.Once, 1.25f, 1)]
    [InlineData(WrapMode.ClampForever, -1, 0)]
    public void Wrap_modes_go_on_outside(WrapMode mode, float time, float expected)
    {
        AnimationCurve curve = AnimationCurve.Linear(0, 0, 1, 1);
        (curve.preWrapMode, curve.postWrapMode) = (mode, mode);
        Assert.Equal(expected, curve.Evaluate(time), 1e-5f);
    }

    [Fact]
    public void Keys_may_overshoot_step_or_be_missing()
    {
        Assert.True(new AnimationCurve(new(0, 0, 0, 4), new(1, 0)).Evaluate(0.3f) > 0.5f);
        Assert.Equal(2, new AnimationCurve(new(1, 7), new(0, 2, 0, float.PositiveInfinity)).Evaluate(0.9f));
        Assert.Equal(0, new AnimationCurve().Evaluate(3));
        Assert.Equal(5, new AnimationCurve(new Keyframe(1, 5)) { postWrapMode = WrapMode.Loop }.Evaluate(3));
    }

    [Fact]
    public void Gradients_blend_or_step()
    {
        var gradient = new ColorGradient();
        gradient.SetColorKeys([new(Color.blue, 1), new(Color.red, 0)]);
        gradient.SetAlphaKeys([new(0, 0.5f), new(1, 1)]);
        Assert.Equal(new Color(0.5f, 0, 0.5f, 0), gradient.Evaluate(0.5f));
        Assert.Equal(new Color(0.25f, 0, 0.75f, 0.5f), gradient.Evaluate(0.75f));
        gradient.mode = GradientMode.Fixed;
        Assert.Equal(new Color(0, 0, 1, 0), gradient.Evaluate(0.25f));
    }

    [Fact]
    public void Easing_runs_from_start_to_end_under_both_numberings()
    {
        for (EaseType type = EaseType.Linear; type <= EaseType.EaseInOutElastic; type++)
        {
            Assert.Equal(2, Easing.Ease(type, 2, 5, 0), 2e-3f);
            Assert.Equal(5, Easing.Ease(type, 2, 5, 1), 2e-3f);
            if (type >= EaseType.EaseInQuad && (type - EaseType.EaseInQuad) % 3 == 2) Assert.Equal(3.5f, Easing.Ease(type, 2, 5, 0.5f), 1e-4f);
        }
        Assert.Equal(0.25f, Easing.Ease(EaseType.EaseInQuad, 0, 1, 0.5f));
        Assert.Equal(0.875f, Easing.Ease(EaseType.EaseOutCubic, 0, 1, 0.5f));
        Assert.Equal(12.5f, Easing.Ease((TweenType)1, 10, 10, 1, 2));
        Assert.Equal(15f, Easing.Ease((TweenType)0, 10, 10, 1, 2));
        Assert.Equal(Easing.Ease((EaseType)22, 0, 1, 0.3f), Easing.Ease((TweenType)20, 0, 1, 0.3f, 1));
    }
}
