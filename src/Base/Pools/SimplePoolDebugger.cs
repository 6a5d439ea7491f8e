using System;
using Engine;

namespace Morvek.Base;

/// <summary>Statistics over the pools that a debugging tool names with samplers.</summary>
public sealed partial class SimplePoolDebugger : Behaviour
{
    public struct Sample
    {
        public string? PoolName;
        public int BlockCount;
        public int TotalCreate;
        public int TotalDestory;
        public int TotalUsed;
        public int SpareMax;
        public int SpareAverage;
        public int SpareCurrent;
        public Func<int>? SpareSize;
        internal float Time;
        internal ulong FrameCount;
        internal ulong AdditiveSpare;
    }
}
