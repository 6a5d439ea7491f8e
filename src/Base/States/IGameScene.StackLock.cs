using System;

namespace Morvek.GameManager;

partial class IGameScene
{
    /// <summary>Counts the walks through the two stacks, so that callbacks do not change what is being walked.</summary>
    public class StackLock
    {
        public int lockStack, lockNewStack;

        public bool locked() => lockStack != 0;
        public bool newLocked() => lockNewStack != 0;
    }

    public readonly struct SLockStack : IDisposable
    {
        readonly StackLock _lock;

        public SLockStack(StackLock stackLock) => (_lock = stackLock).lockStack++;

        public void Dispose() => _lock.lockStack--;
    }

    public readonly struct NSLockStack : IDisposable
    {
        readonly StackLock _lock;

        public NSLockStack(StackLock stackLock) => (_lock = stackLock).lockNewStack++;

        public void Dispose() => _lock.lockNewStack--;
    }
}
