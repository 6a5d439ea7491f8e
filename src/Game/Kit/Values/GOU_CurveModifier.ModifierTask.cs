using Engine;
using Morvek.Base;

namespace ZUVovadar;

partial class GOU_CurveModifier
{
    /// <summary>A curve, or a way from one value to another.</summary>
    sealed class ModifierTask
    {
        internal BlendType blendType;
        internal AnimationCurve? curve;
        internal float curveScale, curveTime, startValue, targetValue, time, totalTime;
        internal TweenType easeType;
        TaskState _state;
        ActionClosure<TaskState> _onStateChanged;

        static ModifierTask()
        {
            SimplePool<ModifierTask>.CreateInstance = static () => new ModifierTask();
            SimplePool<ModifierTask>.DtorFunc = static task => task.End();
        }

        internal static ModifierTask Take(BlendType blend, in ActionClosure<TaskState>? onEvent)
        {
            ModifierTask task = SimplePool<ModifierTask>.sharedInstance.Allocate();
            (task.blendType, task._state, task.time, task._onStateChanged) = (blend, TaskState.Normal, 0, onEvent ?? default);
            return task;
        }

        internal static void Free(ModifierTask? task) => SimplePool<ModifierTask>.sharedInstance.Free(ref task);

        /// <summary>Changes the running value; true at the end. The first step gives the value at the start, the last one that at the end.</summary>
        internal bool Update(float dt, ref float running)
        {
            float value = curve != null
                ? curve.Evaluate(time / totalTime * curveTime) * curveScale
                : Easing.Ease(easeType, startValue, targetValue - startValue, time, totalTime);
            time += dt;
            bool isOver = totalTime <= time;
            if (isOver) value = curve == null ? targetValue : curve.length > 0 ? curve[curve.length - 1].value * curveScale : 0;
            running = blendType switch
            {
                BlendType.Multiplicative => value * running,
                // The curves in the settings are stored with this sign: a positive value lowers the result.
                BlendType.Additive => running - value,
                BlendType.Replace => value,
                _ => running,
            };
            if (isOver) Tell(TaskState.Finished);
            return isOver;
        }

        internal void Cancel()
        {
            if (_state == TaskState.Normal) Tell(TaskState.Canceled);
        }

        void End()
        {
            curve = null;
            if (_state != TaskState.Destroied) Tell(TaskState.Destroied);
            _onStateChanged = default;
        }

        void Tell(TaskState now)
        {
            _state = now;
            if (_onStateChanged) Utils.PCall(_onStateChanged.Invoke, now);
        }
    }
}
