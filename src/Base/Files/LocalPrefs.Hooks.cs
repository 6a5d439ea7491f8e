using System;
using System.Threading;

namespace Morvek.Base;

partial class LocalPrefs
{
    public struct Hooks
    {
        public Action? DeleteAll, Save;
        public Func<string, bool>? HasKey;
        public Action<string>? DeleteKey;
        public Action<string, int>? SetInt;
        public Action<string, float>? SetFloat;
        public Action<string, string>? SetString;
        public Func<string, int, int>? GetInt;
        public Func<string, float, float>? GetFloat;
        public Func<string, string, string>? GetString;
    }

    /// <summary>Counts an operation in <see cref="depth"/> until the end of a block.</summary>
    public struct InvokeGuard : IDisposable
    {
        /// <summary>1 while open, -1 once closed, 0 for one that was never opened.</summary>
        int valid;

        public static InvokeGuard Scope()
        {
            Interlocked.Increment(ref _depth);
            return new InvokeGuard { valid = 1 };
        }

        public void Dispose()
        {
            if (valid > 0) Interlocked.Decrement(ref _depth);
            valid = -1;
        }
    }
}
