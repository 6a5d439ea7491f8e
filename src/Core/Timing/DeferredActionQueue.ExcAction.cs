using Morvek.Base;

namespace Morvek.Core;

public static partial class DeferredActionQueue
{
    /// <summary>One posted callback. A struct, stored in its list by value.</summary>
    public struct ExcAction
    {
        /// <summary>0 once cancelled.</summary>
        public ID64 id;
        public TimeType timeType;
        public FuncClosure<bool> closure;
        public int waitUntilFrame, waitUntilMaxFrame;
        public float waitUntilTime, waitUntilMaxTime;
        /// <summary>Runs again and again, until it answers true or its limits have passed.</summary>
        public bool continuous;
        /// <summary>Whether a failure was logged: one that comes again in each frame is logged once.</summary>
        internal bool hasFailed;
        /// <summary>The call stack of the post, if that was asked for.</summary>
        public string? callStack;
        /// <summary>A number by which the hooks recognise the action.</summary>
        public int nameId;
        public int dodgeBeginFrame, dodgeBeginTimeMS;
        public Dataset.Value? customData;
    }
}
