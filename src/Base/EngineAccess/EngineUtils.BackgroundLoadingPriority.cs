using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    /// <summary>
    /// Wishes for the speed of loading in the background, the newest first. Each is taken back by its own key, so that nobody undoes another's.
    /// </summary>
    public static class BackgroundLoadingPriority
    {
        const int MostEntries = 16;

        static readonly LinkedList<Dataset.Value?> s_stack = [];

        static BackgroundLoadingPriority()
        {
            SimplePool<LinkedListNode<Dataset.Value?>>.CreateInstance = static () => new LinkedListNode<Dataset.Value?>(null);
            SimplePool<LinkedListNode<Dataset.Value?>>.DtorFunc = static node => node.List?.Remove(node);
        }

        public enum Mode { Replace = 0, Min = 1, Max = 2 }

        /// <summary>
        /// The level that was asked for last. If nobody has asked yet, the engine's own level is entered, as the one to go back to.
        /// </summary>
        public static ThreadPriority current
        {
            get
            {
                if (s_stack.First == null) Push(internal_get(), Mode.Replace);
                return LevelOf(s_stack.First!.Value);
            }
            set
            {
                if (s_stack.First == null) Push(value, Mode.Replace);
                else Store(s_stack.First, value);
            }
        }

        /// <summary>The level that was asked for last by anybody but the owner of a key.</summary>
        public static ThreadPriority GetWithout(Key key)
        {
            LinkedListNode<Dataset.Value?>? newest = s_stack.First;
            if (key && newest == key.node) newest = newest!.Next;
            return newest != null ? LevelOf(newest.Value) : current;
        }

        public static (Key, ThreadPriority) Push() => Push(current, Mode.Replace);

        /// <summary>Gives the level that the engine now runs at; the entry itself remembers the wish.</summary>
        public static (Key, ThreadPriority) Push(ThreadPriority level, Mode mode)
        {
            ThreadPriority before = s_stack.First != null ? LevelOf(s_stack.First.Value) : internal_get();
            Dataset.Value value = Dataset.Value.FromPool();
            value.Set((int)level);
            LinkedListNode<Dataset.Value?> node = SimplePool<LinkedListNode<Dataset.Value?>>.sharedInstance.Allocate();
            node.Value = value;
            s_stack.AddFirst(node);
            ThreadPriority applied = mode switch
            {
                Mode.Min => (ThreadPriority)Math.Min((int)level, (int)before),
                Mode.Max => (ThreadPriority)Math.Max((int)level, (int)before),
                _ => level,
            };
            internal_set(applied);
            if (!UDebug.Ensure(s_stack.Count <= MostEntries, "BackgroundLoadingPriority stack overflow!", "Push")) Free(s_stack.Last!);
            return (new Key(node), applied);
        }

        public static bool Set(Key key, ThreadPriority level)
        {
            if (!key || s_stack.First == null) return false;
            Store(key.node!, level);
            return true;
        }

        /// <summary>A key whose entry has gone removes the newest one.</summary>
        public static (bool, ThreadPriority) Pop(Key key)
        {
            if (s_stack.First == null) return (false, internal_get());
            LinkedListNode<Dataset.Value?> node = key ? key.node! : s_stack.First;
            if (node.List != s_stack) return (false, internal_get());
            ThreadPriority level = LevelOf(node.Value);
            Free(node);
            if (s_stack.First != null) internal_set(LevelOf(s_stack.First.Value));
            return (true, level);
        }

        public static ThreadPriority internal_get() => Application.backgroundLoadingPriority;
        public static void internal_set(ThreadPriority level) => Application.backgroundLoadingPriority = level;

        static ThreadPriority LevelOf(Dataset.Value? value) => (ThreadPriority)value!.GetInt32();

        static void Store(LinkedListNode<Dataset.Value?> node, ThreadPriority level)
        {
            node.Value!.Set((int)level);
            if (node == s_stack.First) internal_set(level);
        }

        static void Free(LinkedListNode<Dataset.Value?> node)
        {
            node.Value!.Dispose();
            node.Value = null;
            LinkedListNode<Dataset.Value?>? freed = node;
            SimplePool<LinkedListNode<Dataset.Value?>>.sharedInstance.Free(ref freed);
        }

        public struct Key : IDisposable
        {
            public static readonly Key Null;

            public ID64 id;
            public LinkedListNode<Dataset.Value?>? node;

            public Key(LinkedListNode<Dataset.Value?>? node) => (this.node, id) = (node, node?.Value?.GetRefID() ?? ID64.Zero);

            /// <summary>False once the entry has gone, also after its memory serves another one.</summary>
            public static implicit operator bool(Key key) => key.node?.Value is { } value && key.id != ID64.Zero && value.GetRefID() == key.id;

            public void Dispose()
            {
                if (!this) return;
                Pop(this);
                this = Null;
            }
        }
    }
}
