using System;
using System.Diagnostics;
using System.Threading;

namespace Morvek.Base;

partial class LogFile
{
    /// <summary>
    /// The entries that one thread made and the writer has not collected. Each thread has its own, so that none waits for another
    /// to log.
    /// </summary>
    sealed class ThreadEntries
    {
        const int MaxBytes = 2 << 20;

        readonly Thread m_thread = Thread.CurrentThread;
        readonly Lock m_lock = new();
        readonly LogChunks m_added = new();
        /// <summary>Belongs to whoever holds the lock of the writer.</summary>
        LogChunk? m_collected;

        /// <summary>Whether the thread has ended and left nothing.</summary>
        public bool IsOver => !m_thread.IsAlive && NextTime == long.MaxValue;

        /// <summary>Adds an entry of the calling thread. False when so much waits that the thread should help to write.</summary>
        /// <param name="entry">The bytes that the file gets.</param>
        /// <param name="group">Whose file that is.</param>
        /// <param name="isFirst">The writer does not know yet that something waits.</param>
        public bool Add(ReadOnlySpan<byte> entry, Group group, out bool isFirst)
        {
            lock (m_lock)
            {
                isFirst = m_added.IsEmpty;
                // Taken inside the lock: who reads the clock and then asks for older entries gets all of them.
                m_added.Add(entry, group, Stopwatch.GetTimestamp());
                return m_added.Bytes < MaxBytes;
            }
        }

        /// <summary>When the next entry to collect was made; the largest number when there is none.</summary>
        public long NextTime
        {
            get
            {
                if (m_collected == null)
                {
                    lock (m_lock) m_collected = m_added.Take();
                }
                return m_collected?.NextTime ?? long.MaxValue;
            }
        }

        public void MoveNextToGroup()
        {
            ReadOnlySpan<byte> entry = m_collected!.NextEntry;
            m_collected.NextGroup.Add(entry);
            m_collected.Skip(entry.Length);
            if (!m_collected.IsRead) return;
            m_collected.Return();
            m_collected = null;
        }
    }
}
