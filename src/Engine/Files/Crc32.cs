/*
 * Computes a CRC-32 with the lowest bit first, from tables built once when the class is
 * initialised. Compute takes eight bytes a step and the remainder singly.
 */
using System;
using System.Buffers.Binary;

namespace Engine;

/// <summary>The check sum of zip files and bundles.</summary>
public static class Crc32
{
    const uint Polynomial = 0xEDB88320;

    /// <summary>Eight tables, so that eight bytes are taken in at once.</summary>
    static readonly uint[][] s_tables = MakeTables();

    /// <summary>
    /// Pass the result for one block as previous to go on with the next; the complement at the end
    /// is undone at the start. Empty data returns previous unchanged.
    /// </summary>
    public static uint Compute(ReadOnlySpan<byte> data, uint previous = 0)
    {
        uint crc = ~previous;
        var (t0, t1, t2, t3) = (s_tables[0], s_tables[1], s_tables[2], s_tables[3]);
        var (t4, t5, t6, t7) = (s_tables[4], s_tables[5], s_tables[6], s_tables[7]);
        while (data.Length >= 8)
        {
            uint low = BinaryPrimitives.ReadUInt32LittleEndian(data) ^ crc;
            uint high = BinaryPrimitives.ReadUInt32LittleEndian(data[4..]);
            // The earliest byte uses t7, because seven more follow it in this step.
            crc = t7[low & 255] ^ t6[low >> 8 & 255] ^ t5[low >> 16 & 255] ^ t4[low >> 24]
                ^ t3[high & 255] ^ t2[high >> 8 & 255] ^ t1[high >> 16 & 255] ^ t0[high >> 24];
            data = data[8..];
        }
        foreach (byte b in data) crc = t0[(crc ^ b) & 255] ^ crc >> 8;
        return ~crc;
    }

    static uint[][] MakeTables()
    {
        var tables = new uint[8][];
        for (int i = 0; i < 8; i++) tables[i] = new uint[256];
        for (uint i = 0; i < 256; i++)
        {
            uint crc = i;
            // For 128, seven plain shifts leave 1, and the eighth yields the polynomial itself.
            for (int bit = 0; bit < 8; bit++) crc = (crc & 1) != 0 ? crc >> 1 ^ Polynomial : crc >> 1;
            tables[0][i] = crc;
        }
        // Table t holds the effect of a byte followed by t zero bytes, so table 0 must be complete
        // first.
        for (int i = 0; i < 256; i++)
            for (int t = 1; t < 8; t++) tables[t][i] = tables[0][tables[t - 1][i] & 255] ^ tables[t - 1][i] >> 8;
        return tables;
    }
}
