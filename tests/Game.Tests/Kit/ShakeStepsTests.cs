using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using GOActions;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Modules.MotionImpulse;
using ZUVovadar;

namespace PlumeGame.Tests.Kit;

/// <summary>
/// Shakes, impulses and slow motions that begin, meet, are paused, switched off and destroyed in any order. Everything ends where it began.
/// </summary>
public sealed class ShakeStepsTests
{
    const string Tag = "Respawn", Curve = "Steady";
    const float ClockSpeed = 0.75f;

    enum Act { Begin, Switch, Remove, Renew, Turn, Blink, Pause, Frame }

    readonly record struct Step(Act Act, int Which);

    [Fact]
    public void Everything_ends_where_it_began() =>
        RandomSteps.Check(150, 60, static random => new Step((Act)Math.Min(random.Next(11), (int)Act.Frame), random.Next(Stage.Count)), Play);

    static string? Play(IReadOnlyList<Step> steps)
    {
        using var stage = new Stage();
        foreach (Step step in steps)
        {
            stage.Do(step);
            if (stage.FindCameraAside() is { } aside) return $"{aside} after {step}";
        }
        return stage.FindWrongEnd();
    }

    sealed class Stage : IDisposable
    {
        internal const int Count = 10;

        static readonly GOU_MotionImpulseListener.ImpulseDefine s_hit = new()
        {
            rawSignal = DataAsset.Create<MotionNoiseSettings>(), propagationSpeed = 0, timeEnvelope = new() { m_SustainTime = 0.25f },
        };

        readonly HeadlessHost _host = TestHost.Get();
        readonly GameObject _rig = new("rig");
        readonly GameObject[] _cameras, _holders;
        readonly Transform[] _shaken;
        readonly Behaviour?[] _parts = new Behaviour?[Count];
        readonly GlobalClock _clock = Timekeeper.instance.Clock("Scene")!;
        readonly Vector3 _place = new(0.1f, 2.3f, -4.7f);
        readonly Quaternion _turn = Quaternion.Euler(10, 20, 30);
        float? _speedBeforePause;

        static Stage()
        {
            ((MotionNoiseSettings)s_hit.rawSignal!).PositionNoise = [new() { X = new() { Amplitude = 2, Constant = true } }];
            ((MotionNoiseSettings)s_hit.rawSignal).OrientationNoise = [new() { Y = new() { Amplitude = 20, Constant = true } }];
            var steady = new AnimationCurve(new Keyframe(0, 0.5f), new Keyframe(0.25f, 0.5f));
            foreach (string id in new[] { Curve, "Camera_Shake_Curve1" }) UConfig.sharedInstance!.SetValue(id, steady);
        }

        internal Stage()
        {
            EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
            _clock.localTimeScale = ClockSpeed;
            _cameras = [.. Enumerable.Range(0, 2).Select(number => Make("camera " + number, _rig.transform).gameObject)];
            foreach (GameObject camera in _cameras) camera.AddComponent<Camera>();
            Transform outer = Make("thing", _rig.transform);
            _shaken = [outer, Make("part", outer)];
            _holders = [.. Enumerable.Range(0, Count).Select(which => which switch
            {
                4 or 5 => outer.gameObject,
                6 => _shaken[1].gameObject,
                _ => new GameObject("holder " + which) { tag = Tag },
            })];
            for (int i = 0; i < Count; i++) Add(i);
        }

        Transform Make(string name, Transform parent)
        {
            Transform made = new GameObject(name) { tag = Tag }.transform;
            made.SetParent(parent);
            (made.localPosition, made.localRotation) = (_place, _turn);
            return made;
        }

        void Add(int which) => _parts[which] = which switch
        {
            0 or 1 => _holders[which].AddComponent<GOA_CameraShaker>(),
            2 or 3 => _holders[which].AddComponent<GOU_CameraImpulseListener>(),
            4 or 5 or 6 => _holders[which].AddComponent<GOU_MotionImpulseListener>(),
            _ => AddQuiet(_holders[which]),
        };

        static GOA_GlobalClockCurveModifier AddQuiet(GameObject holder)
        {
            var slowing = SceneParts.Add<GOA_GlobalClockCurveModifier>(holder, ("m_curveId", Curve));
            slowing.enabled = false;
            return slowing;
        }

        internal void Do(Step step)
        {
            Behaviour? part = _parts[step.Which];
            switch (step.Act)
            {
                case Act.Begin when part != null: Begin(part); break;
                case Act.Switch when part != null: part.enabled = !part.enabled; break;
                case Act.Remove or Act.Renew:
                    EngineObject.DestroyImmediate(part);
                    if (step.Act == Act.Renew) Add(step.Which);
                    break;
                case Act.Turn:
                    _rig.transform.rotation *= Quaternion.Euler(0, 40, 0);
                    _rig.transform.position += Vector3.one;
                    break;
                case Act.Blink:
                    GameObject camera = _cameras[step.Which % _cameras.Length];
                    camera.SetActive(!camera.activeSelf);
                    break;
                case Act.Pause: Pause(); break;
                case Act.Frame: _host.Step(0.1); break;
            }
        }

        /// <summary>Stops the clock, or gives it the speed that it had.</summary>
        void Pause()
        {
            float? before = _speedBeforePause;
            _speedBeforePause = before == null ? _clock.localTimeScale : null;
            _clock.localTimeScale = before ?? 0;
        }

        static void Begin(Behaviour part)
        {
            switch (part)
            {
                case GOA_CameraShaker shaker: shaker.Shake(1); break;
                case GOU_CameraImpulseListener binder: Hit(binder.listener); break;
                case GOU_MotionImpulseListener listener: Hit(listener); break;
                case GOA_GlobalClockCurveModifier clock when clock.IsValid(): clock.Play("", 0.3f, 1); break;
            }
        }

        static void Hit(GOU_MotionImpulseListener listener) => listener.Impulse(s_hit, Vector3.zero, 1, null, 0, true, false, 0);

        internal string? FindCameraAside() => _cameras.FirstOrDefault(camera => !IsAtHome(camera.transform)) is { } found ? Tell(found.transform) : null;

        internal string? FindWrongEnd()
        {
            if (_speedBeforePause != null) Pause();
            // The longest takes four frames; one that has not begun yet may be late by as many.
            for (int i = 0; i < 10; i++) _host.Step(0.1);
            if (_shaken.FirstOrDefault(part => !IsAtHome(part)) is { } aside) return Tell(aside) + " in the end";
            if (_clock.localTimeScale != ClockSpeed) return $"the clock runs at {_clock.localTimeScale}";
            foreach (Behaviour? part in _parts) EngineObject.DestroyImmediate(part);
            _host.Step(0.1);
            return _cameras.Any(static camera => camera.TryGetComponent(out CameraCallbackProxy? _)) ? "a camera still tells when it draws" : null;
        }

        bool IsAtHome(Transform part) => part.localPosition == _place && part.localRotation == _turn;

        string Tell(Transform part) => $"{part.name} is at {part.localPosition - _place} {part.localRotation}";

        public void Dispose()
        {
            foreach (GameObject holder in _holders) EngineObject.DestroyImmediate(holder);
            EngineObject.DestroyImmediate(_rig);
            _clock.localTimeScale = 1;
        }
    }
}
