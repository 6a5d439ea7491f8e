using Morvek.Base;

namespace Morvek.Core;

public static partial class DeferredActionQueue
{
    /// <summary>One posted callback; lies by value in its list.</summary>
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
        /// <summary>A failure was told; one that comes again in each frame is not.</summary>
        internal bool hasFailed;
        /// <summary>Where it was posted, when that was asked for.</summary>
        public string? callStack;
        /// <summary>The caller's key for the hooks.</summary>
        public int nameId;
        public int dodgeBeginFrame, dodgeBeginTimeMS;
        public Dataset.Value? customData;
    }
}
