using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Modules.MotionImpulse;
using static Morvek.Modules.MotionImpulse.MotionImpulseManager;

namespace ZUVovadar;

partial class GOU_Shaker
{
    /// <summary>One shake.</summary>
    sealed class Task
    {
        static int s_instIdGen;

        internal AnimationCurve? Curve;
        internal float Power, Frequency, EnterRatio, ExitRatio;
        internal EaseType EnterEase, ExitEase;
        internal Vector3 Direction;
        /// <summary>Number of runs; below 1 it is one.</summary>
        internal int Loop;
        /// <summary>Seconds since the start of this run.</summary>
        internal float Time;

        readonly ImpulseEvent _event = new();
        readonly ImpulseSignal _signal = new();
        GOU_Shaker? _owner;
        Type _type;
        float _totalTime, _runTime, _delay;
        int _curLoop;
        Vector3 _randomAxis = Engine.Random.unitVector;
        /// <summary>The last two values, which show when the shake changes its direction.</summary>
        (float Older, float Last, int Count) _values;

        static Task()
        {
            SimplePool<Task>.CreateInstance = static () => new Task();
            SimplePool<Task>.DtorFunc = static task => task.Clear();
        }

        internal int Id { get; private set; }
        internal bool HasFinished => _totalTime < Time;

        internal static Task Take(GOU_Shaker owner, Type type, float totalTime, float delay)
        {
            Task task = SimplePool<Task>.sharedInstance.Allocate();
            (task.Id, task._owner, task._type, task._totalTime, task._delay) = (++s_instIdGen, owner, type, totalTime, delay);
            (task.Power, task.Direction) = (1, Vector3.forward);
            return task;
        }

        internal static void Free(Task? task) => SimplePool<Task>.sharedInstance.Free(ref task);

        internal void SetImpulse(GOU_ShakeImpulseSource source, SignalSourceAsset signal, Vector3 velocity)
        {
            _signal.Set(signal, velocity, source.m_amplitudeGain, source.m_frequencyGain, source.m_RepeatMode, source.m_randomize, _totalTime);
            (_event.m_SignalSource, _event.m_Position, _event.m_Radius) = (_signal, source.transform.position, source.m_impactRadius);
            (_event.m_DirectionMode, _event.m_DirectionDecay) = (source.m_directionMode, source.m_directionDecay);
            (_event.m_DissipationMode, _event.m_DissipationDistance) = (source.m_dissipationMode, source.m_dissipationDistance);
        }

        internal void Finish() => Time = _totalTime + 1;
        internal void Stop() => (Time, _curLoop) = (_totalTime, Loop > 0 ? Loop : _curLoop);

        internal void Seek(float part)
        {
            _runTime = MathF.Max(_totalTime * part, 0);
            Time = _totalTime > 0 ? _runTime % _totalTime : 0;
        }

        /// <summary>Adds the offset for each target to the sums. True when the shake is over.</summary>
        internal bool Update(float dt, List<Vector3> sums)
        {
            if (_delay > 0)
            {
                _delay -= dt;
                return false;
            }
            float part = _totalTime > 0 ? Math.Clamp(Time / _totalTime, 0, 1) : 1;
            if (_type == Type.PhysicsImpulse) AddImpulse(sums, EnvelopeAt(part));
            else AddSimple(sums, part);
            return Advance(dt);
        }

        /// <summary>Each run is sampled once at its very end.</summary>
        bool Advance(float dt)
        {
            if (Time < _totalTime)
            {
                float step = MathF.Min(dt, _totalTime - Time);
                Time = step < dt ? _totalTime : Time + step;
                _runTime += step;
                return false;
            }
            _curLoop++;
            if (Loop < 1 || _curLoop >= Loop) return true;
            Time = 0;
            return false;
        }

        void AddSimple(List<Vector3> sums, float part)
        {
            float value = EnvelopeAt(part) * Power;
            if (Curve is { length: > 0 }) value *= Curve.Evaluate(part * Curve[Curve.length - 1].time);
            if (Frequency > 0) value *= MathF.Cos(MathF.Tau * Frequency * _runTime);
            int count = Math.Max(1, _owner!.m_targets?.Count ?? 0);
            for (int i = 0; i < count; i++) Add(sums, i, AxisFor(i) * value);
            if (_values.Count == 2 && (value - _values.Last) * (_values.Last - _values.Older) < 0) _randomAxis = Engine.Random.unitVector;
            _values = (_values.Last, value, Math.Min(_values.Count + 1, 2));
        }

        Vector3 AxisFor(int target)
        {
            if (_type is Type.Vertical or Type.Horizontal)
            {
                Transform? pivot = _owner!.m_targets is { Count: > 0 } targets ? targets[target].target : _owner.transform;
                return pivot == null ? Vector3.zero : _type == Type.Vertical ? pivot.up : pivot.right;
            }
            return _type switch
            {
                Type.WorldVertical => Vector3.up,
                Type.WorldHorizontal => Vector3.right,
                Type.WorldDirectional => Direction,
                Type.Random => _randomAxis,
                _ => Vector3.zero,
            };
        }

        /// <summary>The impulse arrives everywhere at once, but is weaker with the distance.</summary>
        void AddImpulse(List<Vector3> sums, float strength)
        {
            for (int i = 0; i < _owner!.m_targets?.Count; i++)
            {
                if (_owner.m_targets[i].target is not { } target || target == null) continue;
                // Cameras are moved as the first one is, and turned to their own axes later.
                Vector3 way = (_owner.m_outputToTarget ? target : _owner.m_targets[0].target!).position - _event.m_Position;
                if (_event.GetSignalAt(way, way.magnitude, Time, strength, out Vector3 offset, out _)) Add(sums, i, offset);
            }
        }

        /// <summary>
        /// How strong the shake is at this part of a run. It grows in the first run only, and one with several runs fades only when it is stopped.
        /// </summary>
        float EnvelopeAt(float part)
        {
            bool isEntering = _curLoop == 0 && EnterEase != EaseType.None && EnterRatio > 0 && part <= EnterRatio;
            float strength = isEntering ? Easing.Ease(EnterEase, 0, 1, part / EnterRatio) : 1;
            float ending = part - (1 - ExitRatio);
            if (Loop >= 1 && _curLoop != Loop || ending < 0) return strength;
            if (ExitEase != EaseType.None) return ExitRatio <= 0 ? 0 : strength * Easing.Ease(ExitEase, 1, 0, ending / ExitRatio);
            return _type == Type.PhysicsImpulse ? 1 - Damper.Damp(1, ExitRatio, ending) : strength;
        }

        static void Add(List<Vector3> sums, int index, in Vector3 offset)
        {
            while (sums.Count <= index) sums.Add(Vector3.zero);
            sums[index] += offset;
        }

        void Clear()
        {
            _signal.Clear();
            _event.Clear();
            (_owner, Curve, Id, Time, _runTime, _curLoop, Loop, _values) = (null, null, 0, 0, 0, 0, 0, default);
            (Frequency, EnterRatio, ExitRatio, EnterEase, ExitEase) = (0, 0, 0, EaseType.None, EaseType.None);
        }
    }
}
