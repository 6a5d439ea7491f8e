using System;

namespace Morvek.Base;

/// <summary>The engine profiler's sample operations, filled at start-up, and a scope that marks a region.</summary>
public static class ProfilerAPI
{
    public static Action<string>? Func_BeginSample;
    public static Action? Func_EndSample;

    public struct Sample : IDisposable
    {
        /// <summary>1 while open, -1 once closed, 0 for one that was never opened.</summary>
        public int valid;

        public Sample(string name) => valid = 1;

        public static Sample Scope(string name) => new(name);
        public static Sample ScopeWithName(string name) => new(name);

        public void Dispose()
        {
            if (valid >= 0) valid = -1;
        }
    }
}
