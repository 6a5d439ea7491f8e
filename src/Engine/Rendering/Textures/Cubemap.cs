/*
 * Keeps the six faces of a cube texture in memory and sends them to the device when it is needed.
 * LoadRawData only copies bytes and marks the cube as changed; Require creates the device texture,
 * uploads the faces and has the smaller levels generated. FreeResources drops the device side,
 * while the face bytes stay.
 */
using System;

namespace Engine;

/// <summary>Six square pictures around a point: right, left, up, down, forward, back.</summary>
public sealed class Cubemap : Texture
{
    const int Faces = 6;

    static Cubemap? s_white;

    readonly byte[][] _faces = new byte[Faces][];
    DeviceMemory? _memory;
    /// <summary>
    /// Starts true so that the first Require uploads the faces even if nothing was loaded; they are
    /// zeros then.
    /// </summary>
    bool _changed = true;

    public Cubemap(int size, TextureFormat format, bool mipmaps)
    {
        (width, height, this.format) = (size, size, format);
        mipmapCount = mipmaps ? TextureLayout.LevelCount(size, size) : 1;
        // Only the largest level is stored here.
        for (int i = 0; i < Faces; i++) _faces[i] = new byte[TextureLayout.LevelSize(format, size, size, 0)];
    }

    public TextureFormat format { get; }

    /// <summary>White in all directions.</summary>
    internal static Cubemap White
    {
        get
        {
            if (s_white != null) return s_white;
            s_white = new Cubemap(1, TextureFormat.RGBA32, false) { name = "white", hideFlags = HideFlags.DontUnloadUnusedAsset };
            // One RGBA32 pixel is four bytes, just the length LoadRawData demands for this size.
            for (int face = 0; face < Faces; face++) s_white.LoadRawData(face, [255, 255, 255, 255]);
            return s_white;
        }
    }

    /// <summary>Pixels of one face as the format stores them; smaller levels are made from them.</summary>
    public void LoadRawData(int face, ReadOnlySpan<byte> data)
    {
        // The length must match exactly, so a partial face is refused before anything is
        // overwritten.
        if (data.Length != _faces[face].Length)
            throw new ArgumentException($"A face of cube map '{name}' takes {_faces[face].Length} bytes, not {data.Length}");
        data.CopyTo(_faces[face]);
        _changed = true;
    }

    private protected override int Require()
    {
        var device = Graphics.Device;
        _memory ??= new DeviceMemory(DeviceObject.Texture, device.CreateTexture(new TextureShape(width, height, format, mipmapCount, IsCube: true)));
        if (!_changed) return _memory.Id;
        for (int face = 0; face < Faces; face++) device.WriteTexture(_memory.Id, face, 0, new RectInt(0, 0, width, height), _faces[face]);
        // Must follow the upload of all faces, since the levels are computed from them.
        if (mipmapCount > 1) device.GenerateMipmaps(_memory.Id);
        _changed = false;
        return _memory.Id;
    }

    internal override void FreeResources()
    {
        _memory?.Dispose();
        _memory = null;
    }
}
