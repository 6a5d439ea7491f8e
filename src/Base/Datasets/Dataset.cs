using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>
/// A pooled bag of dynamic values: a list part addressed by position and a table part addressed by name. What it cannot do
/// it answers with false, none or a default, never with an exception. Main thread only.
/// </summary>
public sealed partial class Dataset : IRefable, IDisposable
{
    public enum Type
    {
        /// <summary>Both parts.</summary>
        Default,
        Array,
        HashTable,
    }

    static ID64Generator s_instIdGen;

    Type m_type;
    Dictionary<string, Value>? m_table;
    /// <summary>May have empty places.</summary>
    List<Value?>? m_array;
    ID64 m_instId = -1;

    static Dataset()
    {
        SimplePool<Dataset>.CreateInstance = static () => new Dataset { m_instId = GenId() };
        SimplePool<Dataset>.CtorFunc = static set =>
        {
            if (set.m_instId < 1) set.m_instId = GenId();
        };
        SimplePool<Dataset>.DtorCheckFunc = static set => set.m_instId > 0;
        SimplePool<Dataset>.DtorFunc = static set => set.Retire();
        SimplePool<Dataset>.ReleaseFunc = static set => set.Retire();
        SimplePool<Dictionary<string, Value>>.CreateInstance = static () => [];
        SimplePool<Dictionary<string, Value>>.DtorFunc = static table => table.Clear();
        SimplePool<List<Value?>>.CreateInstance = static () => [];
        SimplePool<List<Value?>>.DtorFunc = static array => array.Clear();
    }

    public Dataset() { }
    public Dataset(Type type) => m_type = type;

    /// <summary>The caller owns the dataset until it disposes it.</summary>
    public static Dataset FromPool(Type type)
    {
        Dataset set = SimplePool<Dataset>.sharedInstance.Allocate();
        set.m_type = type;
        return set;
    }

    /// <summary>For classes that keep entries of their own: from here on the pool of entries works.</summary>
    public static void Ensure() => Value.Ensure();

    public Type type => m_type;

    public ID64 GetRefID() => m_instId;

    public static ID64 GenId() => s_instIdGen.GenerateUUID();

    /// <summary>Back to the pool; a dataset that was made with a constructor is emptied and stays usable.</summary>
    public void Dispose()
    {
        Dataset? self = this;
        if (m_instId > 0) SimplePool<Dataset>.sharedInstance.Free(ref self);
        else if (m_instId < 0) Clear();
    }

    void Retire()
    {
        // First, so that an entry which holds this very dataset finds it gone.
        m_instId = ID64.Zero;
        m_type = Type.Default;
        Clear();
    }

    bool _CheckTable()
    {
        if (m_type == Type.Array) return false;
        m_table ??= SimplePool<Dictionary<string, Value>>.sharedInstance.Allocate();
        return true;
    }

    bool _CheckArray()
    {
        if (m_type == Type.HashTable) return false;
        m_array ??= SimplePool<List<Value?>>.sharedInstance.Allocate();
        return true;
    }
}
