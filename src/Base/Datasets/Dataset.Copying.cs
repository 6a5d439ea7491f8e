using System.Collections.Generic;

namespace Morvek.Base;

partial class Dataset
{
    /// <summary>
    /// Takes over the contents as far as the kind of this dataset allows. A nested dataset is shared, so that removing it here
    /// empties it there as well: <see cref="DeepCopy"/> makes copies of its own.
    /// </summary>
    public void CopyFrom(Dataset? other)
    {
        if (other != null && other != this) CopyFrom(other, false);
    }

    /// <summary>A copy from the pool that shares no dataset with this one; the caller owns it, and it owns the nested ones.</summary>
    public Dataset DeepCopy()
    {
        Dataset copy = FromPool(m_type);
        if (_isVisited) return copy;
        _isVisited = true;
        copy.CopyFrom(this, true);
        _isVisited = false;
        return copy;
    }

    void CopyFrom(Dataset other, bool deep)
    {
        Clear();
        if (other.GetArrayCount() > 0 && _CheckArray())
        {
            foreach (Value? entry in other.m_array!) m_array!.Add(CopyOf(entry, deep));
        }
        if (other.GetTableCount() > 0 && _CheckTable())
        {
            foreach ((string name, Value entry) in other.m_table!) m_table!.Add(name, CopyOf(entry, deep));
        }
    }

    static Value CopyOf(Value? entry, bool deep)
    {
        Value copy = Value.FromPool();
        copy.CopyFrom(entry);
        if (deep && copy.Type == SValue.DataType.Dataset) copy.Set(copy.Get<Dataset>()?.DeepCopy());
        return copy;
    }
}
