using System;
using System.Collections.Generic;
using System.Text;
using Engine;

namespace Morvek.Base;

/// <summary>Statistics over the pools that a debugging tool registers samplers for. Main thread only.</summary>
public sealed class SimplePoolDebugger : Behaviour
{
    static readonly List<Func<Sample>> s_samplers = [];

    public static void Register(Func<Sample> sampler) => s_samplers.Add(sampler);

    public static void GetSamples(List<Sample>? list)
    {
        if (list == null) return;
        list.Clear();
        foreach (Func<Sample> sampler in s_samplers) list.Add(sampler());
    }

    public static long GetTotalCount()
    {
        long total = 0;
        foreach (Func<Sample> sampler in s_samplers) total += sampler().Count;
        return total;
    }

    public static long GetTotalSpareCount()
    {
        long total = 0;
        foreach (Func<Sample> sampler in s_samplers) total += sampler().SpareCurrent;
        return total;
    }

    public static string GetPoolsInfo()
    {
        StringBuilder? text = StringBuilderPool.Alloc();
        try
        {
            text.Append("Dump SimplePool begin:\n");
            foreach (Func<Sample> sampler in s_samplers)
            {
                Sample sample = sampler();
                text.Append(sample.PoolName).Append(" count = ").Append(sample.Count).Append('\n');
            }
            return text.Append("Dump SimplePool end.\n").ToString();
        }
        finally
        {
            StringBuilderPool.Free(ref text);
        }
    }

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
