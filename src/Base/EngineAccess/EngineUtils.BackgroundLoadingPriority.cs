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
        /// <summary>An entry is one number: the level, and above these bits the mode.</summary>
        const int LevelBits = 8;

        static readonly LinkedList<Dataset.Value?> s_stack = [];

        static BackgroundLoadingPriority()
        {
            SimplePool<LinkedListNode<Dataset.Value?>>.CreateInstance = static () => new LinkedListNode<Dataset.Value?>(null);
            SimplePool<LinkedListNode<Dataset.Value?>>.DtorFunc = static node => node.List?.Remove(node);
        }

        /// <summary>What a wish makes of the level that the older ones lead to: its own, that at most, or that at least.</summary>
        public enum Mode { Replace = 0, Min = 1, Max = 2 }

        /// <summary>The level that all wishes together lead to. Setting it changes the newest one.</summary>
        public static ThreadPriority current
        {
            get
            {
                EnterOwnLevel();
                return LevelFrom(s_stack.First!);
            }
            set
            {
                EnterOwnLevel();
                Store(s_stack.First!, value, Mode.Replace);
            }
        }

        /// <summary>The level that all wishes but that of the key lead to.</summary>
        public static ThreadPriority GetWithout(Key key)
        {
            EnterOwnLevel();
            return LevelFrom(s_stack.First!, key ? key.node : null);
        }

        public static (Key, ThreadPriority) Push() => Push(current, Mode.Replace);

        /// <summary>Gives the level that the engine now runs at.</summary>
        public static (Key, ThreadPriority) Push(ThreadPriority level, Mode mode)
        {
            EnterOwnLevel();
            LinkedListNode<Dataset.Value?> node = Add(level, mode);
            if (!UDebug.Ensure(s_stack.Count <= MostEntries, "BackgroundLoadingPriority stack overflow!", "Push")) Free(s_stack.Last!);
            return (new Key(node), internal_get());
        }

        public static bool Set(Key key, ThreadPriority level)
        {
            if (!key) return false;
            Store(key.node!, level, ModeOf(key.node!));
            return true;
        }

        /// <summary>Takes back the wish of the key; false when that was done before.</summary>
        public static (bool, ThreadPriority) Pop(Key key)
        {
            if (!key) return (false, internal_get());
            ThreadPriority level = LevelOf(key.node!);
            Free(key.node!);
            if (s_stack.First != null) internal_set(LevelFrom(s_stack.First));
            return (true, level);
        }

        public static ThreadPriority internal_get() => Application.backgroundLoadingPriority;
        public static void internal_set(ThreadPriority level) => Application.backgroundLoadingPriority = level;

        /// <summary>The engine's own level is the first entry: the one to go back to.</summary>
        static void EnterOwnLevel()
        {
            if (s_stack.First == null) Add(internal_get(), Mode.Replace);
        }

        static LinkedListNode<Dataset.Value?> Add(ThreadPriority level, Mode mode)
        {
            LinkedListNode<Dataset.Value?> node = SimplePool<LinkedListNode<Dataset.Value?>>.sharedInstance.Allocate();
            node.Value = Dataset.Value.FromPool();
            s_stack.AddFirst(node);
            Store(node, level, mode);
            return node;
        }

        static ThreadPriority LevelOf(LinkedListNode<Dataset.Value?> node) => (ThreadPriority)(node.Value!.GetInt32() & (1 << LevelBits) - 1);
        static Mode ModeOf(LinkedListNode<Dataset.Value?> node) => (Mode)(node.Value!.GetInt32() >> LevelBits);

        /// <summary>What this wish and all older ones lead to.</summary>
        static ThreadPriority LevelFrom(LinkedListNode<Dataset.Value?> newest, LinkedListNode<Dataset.Value?>? without = null)
        {
            if (newest == without && newest.Next != null) return LevelFrom(newest.Next);
            ThreadPriority level = LevelOf(newest);
            if (ModeOf(newest) == Mode.Replace || newest.Next == null) return level;
            ThreadPriority before = LevelFrom(newest.Next, without);
            return (level > before) == (ModeOf(newest) == Mode.Max) ? level : before;
        }

        static void Store(LinkedListNode<Dataset.Value?> node, ThreadPriority level, Mode mode)
        {
            node.Value!.Set((int)level | (int)mode << LevelBits);
            internal_set(LevelFrom(s_stack.First!));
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
