using System;
using System.IO;
using System.Text;
using System.Threading;
using Engine;
using Microsoft.Win32.SafeHandles;

namespace Morvek.Base;

partial class LogFile
{
    /// <summary>The entries of one file: those that wait in memory, and the file.</summary>
    sealed class Group(string name) : IComparable<Group>, IDisposable
    {
        const long MaxFileSize = 10 << 20, RewrittenFrom = 1 << 20;
        const int MaxWaitingBytes = 8 << 20, MaxReports = 10;

        static readonly byte[] s_byteOrderMark = [0xEF, 0xBB, 0xBF];
        static readonly byte[] s_blankLines = Encoding.UTF8.GetBytes(Environment.NewLine + Environment.NewLine);
        static readonly byte[] s_outOfRange = Encoding.UTF8.GetBytes(string.Join(
            Environment.NewLine, "", "", new string('-', 27), ">>> Log file out of range!", new string('-', 27), ""));

        public readonly string groupName = name;

        /// <summary>Guards what callers touch. Held for moments only, never while the file is written.</summary>
        readonly Lock m_locker = new();
        readonly LogTextList m_content = new();
        bool m_isAnnounced;

        /// <summary>Held by whoever writes the file, and taken before the other lock.</summary>
        readonly object m_fileLocker = new();
        SafeFileHandle? m_stream;
        long m_position;
        int m_ioErrorCount;
        bool m_isWriting, m_wasOpened, m_isClosed;

        /// <summary>"" while this run has no folder yet.</summary>
        public string outputFilePath => GetLogFilePath(groupName);

        public int CompareTo(Group? other) => string.CompareOrdinal(groupName, other?.groupName);

        /// <summary>True when the writer does not know yet that something waits.</summary>
        public bool Add(ReadOnlySpan<byte> entry)
        {
            lock (m_locker)
            {
                m_content.Add(entry);
                bool isNews = !m_isAnnounced;
                m_isAnnounced = true;
                return isNews;
            }
        }

        public bool IsOverfull => m_content.Bytes > MaxWaitingBytes;

        /// <summary>Keeps memory bounded while the file cannot be written. The file tells later how many entries are missing.</summary>
        public void DropOldest()
        {
            lock (m_locker)
            {
                while (IsOverfull) m_content.DropOldest();
            }
        }

        /// <summary>Writes everything that waits by now. What cannot be written goes on waiting.</summary>
        public void ToFile()
        {
            Exception? failure = null;
            lock (m_fileLocker)
            {
                if (m_isWriting || m_isClosed) return;
                m_isWriting = true;
                try
                {
                    WriteWaiting();
                }
                catch (Exception e)
                {
                    failure = e;
                    CloseStream();
                }
                m_isWriting = false;
            }
            // The console hands this back as entries, maybe of this very group.
            if (failure == null || m_ioErrorCount++ >= MaxReports) return;
            Debug.LogError($"The log file {outputFilePath} cannot be written; its entries wait in memory.");
            Debug.LogException(failure);
        }

        void WriteWaiting()
        {
            int chunks;
            lock (m_locker)
            {
                m_isAnnounced = false;
                chunks = m_content.ChunkCount;
            }
            if (chunks == 0 || !_CheckStream()) return;
            while (chunks-- > 0 && Next() is { } chunk) Write(chunk);
        }

        LogChunk? Next()
        {
            lock (m_locker) return m_content.Next();
        }

        void Write(LogChunk chunk)
        {
            while (!chunk.IsWritten)
            {
                // Near the limit, any of the entries may be the one that passes it.
                ReadOnlySpan<byte> bytes = m_position + chunk.Unwritten.Length > MaxFileSize ? chunk.NextEntry : chunk.Unwritten;
                Append(bytes);
                chunk.MarkWritten(bytes.Length);
                if (m_position > MaxFileSize) StartOver();
            }
        }

        void Append(ReadOnlySpan<byte> bytes)
        {
            RandomAccess.Write(m_stream!, bytes, m_position);
            m_position += bytes.Length;
        }

        /// <summary>The first part of the file stays: it tells how the run began.</summary>
        void StartOver()
        {
            Append(s_outOfRange);
            m_position = RewrittenFrom;
            Append(s_blankLines);
        }

        /// <summary>False while there is no folder to write to.</summary>
        bool _CheckStream()
        {
            if (m_stream != null) return true;
            string path = outputFilePath;
            if (path == "") return false;
            m_stream = File.OpenHandle(path, m_wasOpened ? FileMode.OpenOrCreate : FileMode.Create, FileAccess.Write, FileShare.ReadWrite);
            m_wasOpened = true;
            m_position = Math.Min(m_position, RandomAccess.GetLength(m_stream));
            if (m_position == 0) Append(s_byteOrderMark);
            return true;
        }

        /// <summary>The next write opens the file again and goes on where this one ended.</summary>
        public void CloseStream()
        {
            lock (m_fileLocker)
            {
                m_stream?.Dispose();
                m_stream = null;
            }
        }

        public void Dispose()
        {
            ToFile();
            bool wasOpen = m_stream != null;
            lock (m_fileLocker)
            {
                m_isClosed = true;
                CloseStream();
            }
            if (wasOpen) UDebug.Print("Logger [{0}] has exited.", groupName);
        }
    }
}
