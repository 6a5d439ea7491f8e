/*
 * Checks motion impulses from their definition to the object that they shake. Tests set the clock
 * by At, create events from _definition or a source, and ask the shared manager through Felt how
 * strong the shake is at a distance. Because Steady gives a constant signal of length 1, the
 * result shows strength, envelope and distance alone. The manager and the clock override are
 * shared, so Dispose clears both.
 */
using System;
using Engine;
using Morvek.Modules.MotionImpulse;
using static Morvek.Modules.MotionImpulse.MotionImpulseManager;

namespace Morvek.Tests.Motion;

public sealed class MotionImpulseTests : IDisposable
{
    readonly TestObjects _objects = new();
    readonly MotionImpulseDefinition _definition = new()
    {
        m_RawSignal = DataAsset.Create<Steady>(),
        m_TimeEnvelope = new EnvelopeDefinition { m_SustainTime = 1 },
    };

    /// <summary>
    /// Every test starts at 100 seconds, so the times below are 100 plus the age of the impulse.
    /// </summary>
    public MotionImpulseTests() => At(100);

    public void Dispose()
    {
        Instance.Clear(-1);
        MotionImpulseCore.CurrentTimeOverride = -1;
        _objects.Dispose();
    }

    static void At(float time) => MotionImpulseCore.CurrentTimeOverride = time;

    /// <summary>How far something is moved at this distance; 0 when nothing is felt.</summary>
    static float Felt(float distance, int mask = 1) =>
        Instance.GetImpulseAt(new Vector3(distance, 0, 0), false, mask, out Vector3 pos, out _) ? pos.magnitude : 0;

    /// <summary>
    /// Damp returns the part to be covered in this step. After the whole time a hundredth is left,
    /// so half the time leaves 0.01^0.5 = 0.1, and -2 gives -2 * 0.9 = -1.8. A damp time of 0
    /// covers everything at once.
    /// </summary>
    [Theory]
    [InlineData(5, 0, 1, 5)]
    [InlineData(5, 1, 0, 0)]
    [InlineData(1, 1, 1, 0.99f)]
    [InlineData(-2, 1, 0.5f, -1.8f)]
    public void Damping_leaves_a_hundredth_after_its_time(float initial, float dampTime, float step, float expected) =>
        Assert.Equal(expected, Damper.Damp(initial, dampTime, step), 4);

    /// <summary>
    /// Before the start, and for a time that is not a number, the envelope is 0.
    /// </summary>
    [Theory]
    [InlineData(-0.1f, 0)]
    [InlineData(float.NaN, 0)]
    [InlineData(0.1f, 1)]
    [InlineData(0.55f, 0.1f)]
    [InlineData(0.9f, 0)]
    public void An_impulse_stays_and_then_fades(float offset, float expected) =>
        Assert.Equal(expected, EnvelopeDefinition.Default().GetValueAt(offset), 4);

    [Fact]
    public void Curves_shape_rise_and_fall()
    {
        var envelope = new EnvelopeDefinition { m_AttackTime = 2, m_AttackShape = AnimationCurve.Linear(0, 0, 1, 1), m_DecayTime = 4,
            m_DecayShape = AnimationCurve.Linear(0, 1, 1, 0) };
        // One of two seconds of rise gives 0.5. The fall starts at 2, so at 3 a quarter of its
        // four seconds is over and 0.75 is left.
        Assert.Equal((0.5f, 0.75f), (envelope.GetValueAt(1), envelope.GetValueAt(3)));
        // The stop time moves the end to 1, where the value is already 0.
        envelope.ChangeStopTime(1, true);
        Assert.Equal((1f, 0f), (envelope.Duration, envelope.GetValueAt(1)));
    }

    [Fact]
    public void An_impulse_travels_fades_with_distance_and_ends()
    {
        _definition.m_ImpactRadius = 500;
        _definition.CreateEvent(Vector3.zero, new Vector3(0, -2, 0));
        (float Time, float Distance, float Felt)[] cases =
        [
            (100.9f, 343, 0), (101.1f, 343, 2), (102.1f, 343, 0),
            // Half the way through its fading.
            (101.6f, 525, 0.2f), (101.7f, 551, 0),
        ];
        // The impulse needs about a second for 343 units: nothing is felt at 100.9, the full 2 at
        // 101.1, and at 102.1 its second is over. Beyond the radius of 500 it fades, to a tenth of
        // 2 at 525 and to nothing at 551.
        foreach (var (time, distance, felt) in cases)
        {
            At(time);
            // Time and distance stand on both sides so that a failure tells which case it was.
            Assert.Equal((time, distance, felt), (time, distance, MathF.Round(Felt(distance), 3)));
        }
        At(101.1f);
        // Mask 6 has bits 1 and 2 but not bit 0, the one by which Felt otherwise hears this
        // impulse.
        Assert.Equal(0, Felt(343, mask: 6));
    }

    [Fact]
    public void An_impulse_without_end_lives_until_it_is_cancelled()
    {
        _definition.m_TimeEnvelope.m_HoldForever = true;
        ImpulseEvent e = _definition.CreateAndReturnEvent(Vector3.zero, Vector3.down)!;
        At(5000);
        Assert.Equal(1, Felt(1), 4);
        e.Cancel(5000, true);
        // At the very moment of the cancel the event is not yet expired; it is as soon as the
        // clock has moved on.
        Assert.False(e.Expired);
        At(5001);
        Assert.True(e.Expired);
        Assert.Equal(0, Felt(1));
        _definition.CreateEvent(Vector3.zero, Vector3.down);
        At(5002);
        // Cancelling the old event once more must leave the newer one alone, even if its object
        // has been used again.
        e.Cancel(5002, true);
        Assert.Equal(1, Felt(1), 4);
    }

    [Fact]
    public void An_impulse_without_end_ends_with_its_source()
    {
        _definition.m_TimeEnvelope.m_HoldForever = true;
        var source = _objects.Add<MotionImpulseSource>();
        source.m_ImpulseDefinition = _definition;
        source.GenerateImpulse();
        At(5000);
        Assert.Equal(1, Felt(1), 4);
        EngineObject.DestroyImmediate(source);
        At(5001);
        Assert.Equal(0, Felt(1));
    }

    [Fact]
    public void There_is_no_impulse_without_signal_or_time()
    {
        _definition.m_TimeEnvelope.m_SustainTime = 0;
        Assert.Null(_definition.CreateAndReturnEvent(Vector3.zero, Vector3.down));
        (_definition.m_TimeEnvelope.m_SustainTime, _definition.m_RawSignal) = (1, null);
        Assert.Null(_definition.CreateAndReturnEvent(Vector3.zero, Vector3.down));
    }

    [Fact]
    public void A_shaken_object_keeps_its_own_way()
    {
        var listener = _objects.Add<MotionImpulseListener>();
        listener.Reset();
        var source = _objects.Add<MotionImpulseSource>();
        source.m_ImpulseDefinition = _definition;
        source.GenerateImpulse(2);
        At(100.5f);
        for (int i = 1; i <= 3; i++)
        {
            // The object moves on by itself between two steps. Its height must stay at -2 and not
            // grow to -4 and -6, so the listener has to take off its last offset before it adds
            // the next.
            listener.transform.position += Vector3.forward;
            _objects.Host.Step(0.01);
            // The signal points downwards, and so does the hit.
            Assert.Equal(new Vector3(0, -2, i), Rounded(listener.transform.position));
            Assert.NotEqual(Quaternion.identity, listener.transform.rotation);
        }
        // Switching the listener off takes back the offset and the rotation but keeps the three
        // steps forward.
        listener.enabled = false;
        Assert.Equal(new Vector3(0, 0, 3), Rounded(listener.transform.position));
        Assert.Equal(0, Quaternion.Angle(Quaternion.identity, listener.transform.rotation), 0.01f);
    }

    [Fact]
    public void Listening_leaves_no_garbage()
    {
        _definition.m_RawSignal = Noisy();
        for (int i = 0; i < 20; i++) _definition.CreateEvent(Vector3.zero, Vector3.down);
        At(100.5f);
        // A first call outside of the measurement takes whatever is allocated only once.
        Felt(1);
        long before = GC.GetAllocatedBytesForCurrentThread();
        float felt = Felt(1);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        // Shows that the measured call really had impulses to add up.
        Assert.InRange(felt, 0.0001f, 20);
    }

    /// <summary>
    /// Has a swinging axis, a constant one and a rotation, so that the measured call goes through
    /// each kind of noise.
    /// </summary>
    static MotionNoiseSettings Noisy()
    {
        var noise = DataAsset.Create<MotionNoiseSettings>();
        var swing = new MotionNoiseSettings.NoiseParams { Frequency = 3.3f, Amplitude = 1 };
        noise.PositionNoise = [new() { X = swing, Y = swing with { Constant = true } }];
        noise.OrientationNoise = [new() { Z = swing }];
        return noise;
    }

    static Vector3 Rounded(Vector3 v) => new(MathF.Round(v.x, 3), MathF.Round(v.y, 3), MathF.Round(v.z, 3));

    /// <summary>
    /// The signal is the same at any time and its direction has length 1, so what is felt equals
    /// the strength of the impulse.
    /// </summary>
    sealed class Steady : SignalSourceAsset
    {
        public override float SignalDuration => 0;
        public override void GetSignal(float timeSinceSignalStart, out Vector3 pos, out Quaternion rot) =>
            (pos, rot) = (Vector3.down, Quaternion.Euler(0, 10, 0));
    }
}
