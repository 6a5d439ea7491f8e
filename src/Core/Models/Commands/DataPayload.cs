using System;
using System.IO;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>256 bytes to write a command's numbers into, and to read them from.</summary>
public sealed class DataHolder : IDisposable
{
    const int Capacity = 256;

    public byte[]? m_memory = new byte[Capacity];
    /// <summary>Bytes in use.</summary>
    public int m_size;
    public BinaryWriter? m_writer;
    public BinaryReader? m_reader;

    static DataHolder()
    {
        SimplePool<DataHolder>.CreateInstance = static () => new DataHolder();
        SimplePool<DataHolder>.CtorFunc = static holder => holder.Rewind();
        SimplePool<DataHolder>.ReleaseFunc = static holder => holder.Dispose();
    }

    public DataHolder()
    {
        m_writer = new FastBinaryWriter(new MemoryStream(m_memory!));
        m_reader = new FastBinaryReader(new MemoryStream(m_memory!));
    }

    /// <summary>Returns the data to the pool and clears the caller's variable.</summary>
    public static void Delete(ref DataHolder? data) => SimplePool<DataHolder>.sharedInstance.Free(ref data);

    public void Dispose()
    {
        m_writer?.Dispose();
        m_reader?.Dispose();
        (m_writer, m_reader, m_memory) = (null, null, null);
    }

    void Rewind()
    {
        m_size = 0;
        m_writer!.BaseStream.Position = m_reader!.BaseStream.Position = 0;
        Array.Clear(m_memory!);
    }
}

/// <summary>Base of commands with data of their own.</summary>
public class DataPayload
{
    public object? m_userData;
    public DataHolder? m_dataHolder;

    public virtual void Reset()
    {
        m_userData = null;
        DataHolder.Delete(ref m_dataHolder);
    }
}
