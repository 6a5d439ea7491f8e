using System;
using Morvek.Base;

namespace Morvek.Core;

partial class UConfig
{
    /// <summary>The place of the first key that does not come before this one.</summary>
    internal int LowerBound(string key)
    {
        int first = 0;
        for (int count = m_values.Count; count > 0;)
        {
            int half = count / 2;
            if (string.CompareOrdinal(m_values[first + half].key, key) < 0)
            {
                first += half + 1;
                count -= half + 1;
            }
            else count = half;
        }
        return first;
    }

    /// <summary>Without a result, the bound is the place where the setting belongs.</summary>
    internal Value? Find(string key, out int lowerBound)
    {
        lowerBound = LowerBound(key);
        return lowerBound < m_values.Count && m_values[lowerBound].key == key ? m_values[lowerBound] : null;
    }

    internal Value? Find(string? key)
    {
        if (key == null) return null;
        RefreshCache();
        return m_valuesCache.TryGetValue(key, out Value? value) ? value : Find(key, out _);
    }

    internal void RefreshCache()
    {
        if (m_valuesCacheVersion == m_valuesVersion) return;
        m_valuesCache.Clear();
        try
        {
            foreach (Value value in m_values) m_valuesCache[value.key] = value;
            m_valuesCacheVersion = m_valuesVersion;
        }
        catch (Exception e)
        {
            // The next search tries again.
            ULogFile.sharedInstance.LogException(e);
        }
    }
}
