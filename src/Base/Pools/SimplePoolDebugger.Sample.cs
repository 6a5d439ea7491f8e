using System;

namespace Morvek.Base;

partial class SimplePoolDebugger
{
    /// <summary>What a pool did so far.</summary>
    public struct Sample
    {
        public string? PoolName;
        /// <summary>Elements in a block; 0 for a pool of objects.</summary>
        public int BlockCount;
        public int TotalCreate;
        /// <summary>Dropped by trimming.</summary>
        public int TotalDestory;
        /// <summary>Times that something was handed out.</summary>
        public int TotalUsed;
        public int SpareMax;
        public int SpareAverage;
        public int SpareCurrent;
        /// <summary>Bytes held by the spares.</summary>
        public Func<int>? SpareSize;
        internal float Time;
        internal ulong FrameCount;
        internal ulong AdditiveSpare;

        internal readonly int Count => TotalCreate - TotalDestory;

        internal void CountTick(float dtTime, int spares)
        {
            Time += dtTime;
            FrameCount++;
            AdditiveSpare += (ulong)spares;
        }
    }
}
