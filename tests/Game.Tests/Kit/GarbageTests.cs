/*
 * Measures that steady work allocates nothing on the managed heap. Both tests first run the work
 * for a while, so that what is allocated once is done with, then read the allocation counter,
 * repeat the same work and expect a difference of exactly zero. The counter belongs to the calling
 * thread, so work done on other threads is not seen.
 */
using System;
using Engine;
using Morvek.Core;
using Morvek.Modules.MotionImpulse;
using Morvek.Pylonix.Gfx;
using Morvek.Pylonix.Gfx.MatFX;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

public sealed class GarbageTests
{
    [Fact]
    public void Curves_impulses_shakes_and_input_leave_no_garbage()
    {
        HeadlessHost host = TestHost.Get();
        GameObject owner = new("busy"), eye = new("eye") { tag = "Respawn" };
        owner.tag = eye.tag;
        eye.AddComponent<Camera>();
        try
        {
            owner.AddComponent<GOU_SimpleInput>();
            // 100 seconds outlast the 40 steps of 0.02 s, so the curve is still running while it
            // is measured.
            owner.AddComponent<GOU_CurveModifier>().AddTweenCurve(TweenType.Linear, 0, 1, 100);
            GOU_Shaker shaker = owner.AddComponent<GOU_Shaker>();
            shaker.Shake_Custom(GOU_Shaker.Type.Random, 100, 1, 0, 0, 1, EaseType.None, 0, EaseType.None, 0, power: 1);
            shaker.Shake_Custom(GOU_Shaker.Type.Vertical, 100, 3, 0, 0, 1, EaseType.EaseInSine, 1, EaseType.None, 0, power: 1);
            var noise = DataAsset.Create<MotionNoiseSettings>();
            noise.PositionNoise = [new() { X = new() { Amplitude = 2, Frequency = 3 } }];
            // Without the hold the impulse could end before the measured steps.
            MotionImpulseManager.EnvelopeDefinition steady = new() { m_HoldForever = true };
            owner.AddComponent<GOU_CameraImpulseListener>()
                .listener.Impulse(new() { rawSignal = noise, timeEnvelope = steady }, Vector3.zero, 1, null, 0, false, false, 0);
            for (int i = 0; i < 30; i++) host.Step(0.02);
            long before = GC.GetAllocatedBytesForCurrentThread();
            for (int i = 0; i < 10; i++) host.Step(0.02);
            // The difference is worked out before Assert.Equal is entered, so what the assertion
            // allocates does not count.
            Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        finally
        {
            EngineObject.DestroyImmediate(owner);
            EngineObject.DestroyImmediate(eye);
        }
    }

    [Fact]
    public void A_model_with_effects_comes_out_of_its_pool_and_goes_back_without_garbage()
    {
        TestHost.Get();
        MaterialsCache.InstallHook();
        GameObjectPool.Create();
        SpawnPool pool = GameObjectPool.GetPool("Busy", false);
        GameObject template = GameObject.CreatePrimitive(PrimitiveType.Cube);
        template.AddComponent<ModelInfoCache>();
        template.AddComponent<MaterialFSMProxy>();
        AssetObject record = AssetObject.New(template, "busy", typeof(GameObject), AssetLoadFlag.None).refvalue!;
        long before = 0;
        // 200 rounds warm up the pool and the last ten are measured. The single Refresh falls into
        // the first round, outside the measurement.
        for (int i = 0; i < 210; i++)
        {
            if (i == 200) before = GC.GetAllocatedBytesForCurrentThread();
            PrefabPool? made = null;
            Transform model = pool.Spawn(record, ref made, AssetLoadOption.InstantiatePrefab, 1, null, null)!;
            if (i == 0) model.GetComponent<MaterialFSMProxy>()!.fsm.Refresh();
            pool.Despawn(model, true, false);
        }
        // Read before the clean-up, whose allocations do not belong to the result. The comparison
        // waits until pool and template are gone, so a failed one leaves neither behind.
        long garbage = GC.GetAllocatedBytesForCurrentThread() - before;
        EngineObject.DestroyImmediate(pool.gameObject);
        EngineObject.DestroyImmediate(template);
        Assert.Equal(0, garbage);
    }
}
