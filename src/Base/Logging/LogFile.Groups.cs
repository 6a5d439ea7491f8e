using System;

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
}
