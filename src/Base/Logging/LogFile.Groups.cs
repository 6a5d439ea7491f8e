using System;
using System.IO;
using System.Text;
using Microsoft.Win32.SafeHandles;

namespace Morvek.Base;

partial class LogFile
{
    readonly object m_groupsLock = new();
    /// <summary>Sorted by name, and never changed: a new group makes a new array, so that looking one up needs no lock.</summary>
    volatile Group[] m_groups = [];
    volatile Group? m_defaultGroup;

    Group GetGroup(string? name)
    {
        if (string.IsNullOrEmpty(name) || name == DefaultLogFileName) return m_defaultGroup ??= FindOrCreateGroup(DefaultLogFileName);
        Group[] groups = m_groups;
        int position = Position(groups, name);
        return position >= 0 ? groups[position] : FindOrCreateGroup(SafeFileName(name));
    }

    Group FindOrCreateGroup(string name)
    {
        lock (m_groupsLock)
        {
            int position = Position(m_groups, name);
            if (position >= 0) return m_groups[position];
            var group = new Group(name);
            m_groups = [.. m_groups[..~position], group, .. m_groups[~position..]];
            return group;
        }
    }

    Group[] TakeGroups()
    {
        lock (m_groupsLock)
        {
            Group[] groups = m_groups;
            m_groups = [];
            m_defaultGroup = null;
            return groups;
        }
    }

    /// <summary>Where the name stands, else the complement of where it belongs.</summary>
    static int Position(Group[] groups, string name)
    {
        int low = 0, high = groups.Length - 1;
        while (low <= high)
        {
            int middle = (low + high) / 2;
            int order = string.CompareOrdinal(groups[middle].groupName, name);
            if (order == 0) return middle;
            if (order < 0) low = middle + 1;
            else high = middle - 1;
        }
        return ~low;
    }

    /// <summary>One file, and the entries that wait for it. Only for whoever holds the lock of the writer.</summary>
    internal sealed class Group(string name)
    {
        const long MaxFileSize = 10 << 20, RewrittenFrom = 1 << 20;
        const int MaxWaitingBytes = 8 << 20;

        static readonly byte[] s_byteOrderMark = [0xEF, 0xBB, 0xBF];
        static readonly byte[] s_blankLines = Encoding.UTF8.GetBytes(Environment.NewLine + Environment.NewLine);
        static readonly byte[] s_outOfRange = Encoding.UTF8.GetBytes(string.Join(
            Environment.NewLine, "", "", new string('-', 27), ">>> Log file out of range!", new string('-', 27), ""));

        public readonly string groupName = name;
        readonly LogChunks m_content = new();
        /// <summary>Stays until all of it is in the file.</summary>
        LogChunk? m_inWork;
        int m_lost;
        SafeFileHandle? m_stream;
        long m_position;
        bool m_wasOpened;

        /// <summary>"" while this run has no folder yet.</summary>
        public string outputFilePath => GetLogFilePath(groupName);

        /// <summary>Failures that the console was told of.</summary>
        public int m_ioErrorCount;

        /// <summary>
        /// Memory stays bounded while the file cannot be written; the file tells later how many entries are missing. The newest stays, however long.
        /// </summary>
        public void Add(ReadOnlySpan<byte> entry)
        {
            m_content.Add(entry, this, 0);
            while (m_content.Bytes > MaxWaitingBytes && m_content.Count > 1) m_lost += m_content.Take()!.EntryCount;
        }

        /// <summary>Writes everything that waits. What cannot be written goes on waiting.</summary>
        public void ToFile()
        {
            if (m_inWork == null && m_content.IsEmpty || !_CheckStream()) return;
            while (true)
            {
                m_inWork ??= m_lost > 0 ? LossNotice() : m_content.Take();
                if (m_inWork == null) return;
                Write(m_inWork);
                m_inWork.Return();
                m_inWork = null;
            }
        }

        LogChunk LossNotice()
        {
            var notice = new LogEntry();
            notice.Text.AppendFormat("{0} entries are missing here: the file could not be written.", m_lost);
            notice.End();
            LogChunk chunk = LogChunk.Rent(notice.Text.Length);
            chunk.TryAdd(notice.Text.Text, this, 0);
            notice.Dispose();
            m_lost = 0;
            return chunk;
        }

        void Write(LogChunk chunk)
        {
            while (!chunk.IsRead)
            {
                // Near the limit, any of the entries may be the one that passes it.
                ReadOnlySpan<byte> bytes = m_position + chunk.Unread.Length > MaxFileSize ? chunk.NextEntry : chunk.Unread;
                Append(bytes);
                chunk.Skip(bytes.Length);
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
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            m_stream = File.OpenHandle(path, m_wasOpened ? FileMode.OpenOrCreate : FileMode.Create, FileAccess.Write, FileShare.ReadWrite);
            m_wasOpened = true;
            m_position = Math.Min(m_position, RandomAccess.GetLength(m_stream));
            if (m_position == 0) Append(s_byteOrderMark);
            return true;
        }

        /// <summary>The next write opens the file again and goes on where this one ended. False when it was not open.</summary>
        public bool CloseStream()
        {
            if (m_stream == null) return false;
            m_stream.Dispose();
            m_stream = null;
            return true;
        }
    }

    /// <summary>Says at the end of every entry which build wrote it.</summary>
    public struct LogSign
    {
        public string? platform;
        public string? version;
        public string? location;
        public string? uuid;
    }

    /// <summary>A thread's current title, printed in front of its entries.</summary>
    public struct LogTitle
    {
        public ColorIndex color;
        /// <summary>The label; a leading "@" is not printed.</summary>
        public string? type;
        public string? userdata;
        /// <summary>Who owns the work; "&amp;" stands for the location of the process-wide sign.</summary>
        public string? owner;
        public string? desc;
        public string? version;
    }
}
