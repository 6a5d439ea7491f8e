/*
 * Turns collected draws into batches for the device. Build sorts the keys and walks them once;
 * AddBatch takes a run of neighbours and returns its length, so that the walk goes on behind it.
 * Camera, lights, materials and objects all go into one block of uniform data, of which only
 * offsets are kept. Collecting has to be over before Build, and Draw comes after it, because
 * batches point into the sorted keys.
 */
using System;
using System.Collections.Generic;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

sealed partial class Picture
{
    static readonly int s_mainTexture = Shader.PropertyToID("_MainTex");

    readonly List<DrawBatch> _batches = [];
    readonly UniformData _uniforms = new();
    readonly StreamMesh _stream = new();
    /// <summary>
    /// Has the same index as the light sets, so that DrawItem.Lights finds its offset.
    /// </summary>
    readonly List<int> _lightOffsets = [];
    int _cameraOffset;

    /// <summary>Sorts the draws, joins neighbours that can share one, and sends their data to the device.</summary>
    internal void Build()
    {
        // The span is the list's own memory: sorting it reorders _keys, which Draw and Record read
        // through FirstItem.
        var keys = CollectionsMarshal.AsSpan(_keys);
        keys.Sort();
        _cameraOffset = _uniforms.Add(new CameraBlock(_view, _projection, _eye, _size));
        _lightOffsets.Clear();
        foreach (ref readonly var set in _lights.Sets) _lightOffsets.Add(_uniforms.Add(set));

        _stream.Begin(Writer);
        for (int first = 0; first < keys.Length;) first += AddBatch(keys[first..], first);
        // Both transfers wait for the loop, since AddBatch still appends indices and uniform data.
        _stream.Upload();
        Graphics.Device.FillUniforms(_uniforms.Bytes);
    }

    /// <summary>Takes as many of the next draws as fit together; returns how many.</summary>
    int AddBatch(ReadOnlySpan<SortKey> keys, int first)
    {
        ref var head = ref _items[keys[0].Item];
        var batch = new DrawBatch { FirstItem = first, ItemCount = 1, Range = head.Range, Instances = 1 };
        if (head.IsWritten) batch.Range = _stream.Append(head.Range);
        // Turns false once ranges were joined, as another instance would repeat the whole joined
        // range.
        bool instanced = true;
        for (; batch.ItemCount < keys.Length && batch.Instances < ObjectBlock.MostObjects; batch.ItemCount++)
        {
            ref readonly var next = ref _items[keys[batch.ItemCount].Item];
            if (next.IsWritten != head.IsWritten || !head.Matches(next)) break;
            // Copied indices follow each other in draw order, so only the count grows: 6 and 6
            // become 12, still as one instance.
            if (head.IsWritten) batch.Range = batch.Range with { Count = batch.Range.Count + _stream.Append(next.Range).Count };
            else if (instanced && next.Range == batch.Range) batch.Instances++;
            else if (batch.Instances == 1 && Continues(head, next, batch.Range))
            {
                // A part at 0 with 36 indices and one at 36 with 24 become one range of 60.
                batch.Range = batch.Range with { Count = batch.Range.Count + next.Range.Count };
                instanced = false;
            }
            else break;
        }
        batch.MaterialOffset = AddMaterial(head);
        // Joined and written draws have one instance, so the head's matrix serves them all;
        // Continues checked that it is equal, and written draws have the identity.
        AddObjects(keys[..batch.Instances], ref batch);
        _batches.Add(batch);
        return batch.ItemCount;
    }

    /// <summary>Parts of one combined mesh whose indices follow each other; strips would be joined by a line.</summary>
    static bool Continues(in DrawItem head, in DrawItem next, in DrawRange range) =>
        range.Topology != MeshTopology.LineStrip && next.Range.Start == range.Start + range.Count && next.Range.BaseVertex == range.BaseVertex
        && next.Matrix == head.Matrix && next.LightmapScaleOffset == head.LightmapScaleOffset;

    void AddObjects(ReadOnlySpan<SortKey> keys, ref DrawBatch batch)
    {
        var objects = MemoryMarshal.Cast<byte, ObjectBlock>(_uniforms.Add(keys.Length * Unsafe.SizeOf<ObjectBlock>(), out batch.ObjectOffset));
        for (int i = 0; i < keys.Length; i++)
        {
            ref readonly var item = ref _items[keys[i].Item];
            objects[i] = new ObjectBlock(item.Matrix, item.LightmapScaleOffset);
        }
    }

    /// <summary>The material's values, once per picture unless another texture stands in for its own.</summary>
    int AddMaterial(in DrawItem item)
    {
        var block = item.Material.BlockFor(item.Shader);
        if (block.Length == 0) return 0;
        if (item.MainTexture == null)
        {
            // An equal serial means the block already lies in this uniform data, so later batches
            // share its offset.
            if (item.Material.PlacedIn != _uniforms.Serial) (item.Material.PlacedIn, item.Material.Place) = (_uniforms.Serial, _uniforms.Add(block));
            return item.Material.Place;
        }
        int offset = _uniforms.Add(block), slot = item.Shader.Layout.IndexOf(s_mainTexture);
        if (slot < 0) return offset;
        var size = new Vector4(1f / item.MainTexture.width, 1f / item.MainTexture.height, item.MainTexture.width, item.MainTexture.height);
        // TexelSize counts numbers of 4 bytes. A texture of 256 by 128 writes (1/256, 1/128, 256,
        // 128).
        MemoryMarshal.Write(_uniforms.At(offset + item.Shader.Layout.Slots[slot].TexelSize * 4, 16), size);
        return offset;
    }
}
