using System;
using Engine;
using Morvek.Base;
using Morvek.Modules.MotionImpulse;
using static Morvek.Modules.MotionImpulse.MotionImpulseManager;

namespace ZUVovadar;

partial class GOU_MotionImpulseListener
{
    /// <summary>One impulse on its way.</summary>
    sealed class Task
    {
        /// <summary>Impulses within this distance of each other count as coming from one place.</summary>
        const float SamePlace = 3;

        static int s_instIdGen;

        readonly ImpulseEvent _event = new();
        readonly ImpulseSignal _signal = new();
        GOU_MotionImpulseListener? _owner;
        State _state;
        int _channel, _replaceTag;
        float _amplitude, _cutoutDuration, _speed, _delay, _startTime, _localTime;
        bool _localSpace;

        enum State { None = 0, Ready = 1, Playing = 2, Paused = 3, Stoped = 4 }

        static Task()
        {
            SimplePool<Task>.CreateInstance = static () => new Task();
            SimplePool<Task>.DtorFunc = static task => task.Clear();
        }

        internal int Id { get; private set; }
        internal int CountingTag { get; private set; }
        internal bool UsesLocalTimer { get; private set; }
        internal bool HasFinished => _state == State.Stoped || _signal.Raw == null || _state != State.Ready && RemainTime <= 0;

        float Now => UsesLocalTimer ? _localTime : _owner!._timeline!.time;

        /// <summary>Seconds until the end of the signal has passed the farthest place that it can reach; 1 for a signal without end.</summary>
        float RemainTime
        {
            get
            {
                float duration = _event.m_Envelope.Duration;
                return duration > 0 ? duration + _startTime - Now + TravelTime(_event.m_Radius + _event.m_DissipationDistance) : 1;
            }
        }

        internal static Task Take()
        {
            Task task = SimplePool<Task>.sharedInstance.Allocate();
            // A new one each time: who ends an impulse that is over ends no other.
            task.Id = ++s_instIdGen;
            return task;
        }

        internal static void Free(Task? task) => SimplePool<Task>.sharedInstance.Free(ref task);

        internal void Init(
            GOU_MotionImpulseListener owner, in ImpulseDefine define, Vector3 position, Vector3 velocity, float delay,
            bool useLocalTimer, bool localSpace, int tag)
        {
            (_owner, _state, _delay, _startTime, _localTime) = (owner, State.Ready, delay, 0, 0);
            (UsesLocalTimer, _localSpace, CountingTag) = (useLocalTimer, localSpace, tag);
            (_channel, _replaceTag, _cutoutDuration) = (define.impulseChannel, define.tag, define.cutoutDuration);
            (_amplitude, _speed) = (define.amplitudeGain, define.propagationSpeed);
            (_event.m_SignalSource, _event.m_Envelope, _event.m_Position) = (_signal, define.timeEnvelope, position);
            (_event.m_Radius, _event.m_DirectionMode, _event.m_DirectionDecay) = (define.impactRadius, define.directionMode, define.directionDecay);
            (_event.m_DissipationMode, _event.m_DissipationDistance) = (define.dissipationMode, define.dissipationDistance);
            _signal.Set(
                define.rawSignal, velocity, define.amplitudeGain, define.frequencyGain, define.repeatMode, define.randomize, define.timeEnvelope.Duration);
        }

        internal void Stop() => _state = State.Stoped;

        internal void Seek(float part, bool pause)
        {
            _localTime = part * _event.m_Envelope.Duration;
            if (_state is State.Playing or State.Paused) _state = pause ? State.Paused : State.Playing;
        }

        internal bool IsReplacedBy(Task newer)
        {
            if (_state != State.Playing || _replaceTag != newer._replaceTag || _amplitude > newer._amplitude) return false;
            if ((_event.m_Position - newer._event.m_Position).sqrMagnitude > SamePlace * SamePlace) return false;
            return RemainTime <= newer._signal.SignalDuration || newer._cutoutDuration >= 0 && Now - _startTime >= newer._cutoutDuration;
        }

        /// <summary>False when the impulse is over.</summary>
        internal bool Step(float dt)
        {
            if (_state == State.Ready)
            {
                _delay -= dt;
                if (_delay > 0) return true;
                (_state, _startTime) = (State.Playing, UsesLocalTimer ? 0 : Now);
            }
            else if (UsesLocalTimer && _state == State.Playing) _localTime += dt;
            return !HasFinished;
        }

        /// <summary>False when the impulse is not felt at the place now. The offset is in the world's axes.</summary>
        internal bool TryGetOffset(Transform place, out Vector3 position, out Quaternion rotation)
        {
            (position, rotation) = (Vector3.zero, Quaternion.identity);
            if (_state == State.Ready || (_channel & _owner!.m_channelMask) == 0) return false;
            Vector3 way = -(_localSpace ? _event.m_Position : place.InverseTransformPoint(_event.m_Position));
            float distance = _speed > 0 ? ImpulseEvent.DistanceOf(way, _owner.m_use2DDistance) : 0;
            float time = Now - _startTime - TravelTime(distance);
            // At its own place the impulse has its full strength, and without a speed everywhere: that is nearer than any radius.
            if (distance == 0) distance = -1;
            // A push away from the impulse, or towards it, goes the same way however the object is turned.
            if (!_localSpace) way = place.position - _event.m_Position;
            if (!_event.GetSignalAt(way, distance, time, _event.m_Envelope.GetValueAt(time), out position, out rotation)) return false;
            if (_localSpace) position = place.TransformVector(position);
            return true;
        }

        float TravelTime(float distance) => _speed > 0 ? distance / Math.Max(1, _speed) : 0;

        void Clear()
        {
            _signal.Clear();
            _event.Clear();
            (_owner, _state) = (null, State.None);
        }
    }
}
