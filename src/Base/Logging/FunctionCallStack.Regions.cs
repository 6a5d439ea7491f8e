using System.Collections.Generic;
using System.Threading;

namespace Morvek.Base;

partial class FunctionCallStack
{
    /// <summary>One region of code that runs.</summary>
    public struct Info
    {
        public string? path;
        public int line;
        /// <summary>0 for none.</summary>
        public int id;
        /// <summary>The scope that the region belongs to; later ones have higher numbers.</summary>
        public int guid;
        public string? extra;
    }

    /// <summary>The regions of one thread, the youngest last. Locked, since any thread may dump them.</summary>
    internal sealed class Regions
    {
        const int MaxCount = 256;

        readonly Thread _thread = Thread.CurrentThread;
        readonly List<Info> _stack = [];

        public bool IsOver => !_thread.IsAlive;

        public void Push(in Info region)
        {
            lock (_stack) _stack.Add(region);
        }

        /// <summary>Takes the youngest region off if it is this one. False when so many were left behind that something is wrong.</summary>
        public bool Pop(int guid)
        {
            lock (_stack)
            {
                if (_stack.Count > 0 && _stack[^1].guid == guid) _stack.RemoveAt(_stack.Count - 1);
                return _stack.Count <= MaxCount;
            }
        }

        public bool Remove(int guid)
        {
            lock (_stack)
            {
                int index = _stack.Count - 1;
                while (index >= 0 && _stack[index].guid != guid) index--;
                if (index >= 0) _stack.RemoveAt(index);
                return index >= 0;
            }
        }

        public void CopyTo(List<Info> all)
        {
            lock (_stack) all.AddRange(_stack);
        }

        public void Clear()
        {
            lock (_stack) _stack.Clear();
        }
    }
}
