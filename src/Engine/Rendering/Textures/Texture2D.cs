using System;
using System.Buffers;

namespace Engine;

/// <summary>Pixels in rows from the bottom.</summary>
public sealed partial class Texture2D : Texture
{
    /// <summary>All levels one after the other; null once the texture is no longer readable.</summary>
    byte[]? _data;
    DeviceMemory? _memory;
    bool _changed = true;

    // What of the device's copy is old: everything, or a rectangle, or nothing.
    bool _isAllOld = true;
    RectInt? _oldPart;

    public Texture2D(int width, int height, TextureFormat format = TextureFormat.RGBA32, bool mipmaps = true)
    {
        if (width < 1 || height < 1) throw new ArgumentException($"A texture cannot have {width} x {height} pixels");
        (base.width, base.height, this.format) = (width, height, format);
        mipmapCount = mipmaps ? TextureLayout.LevelCount(width, height) : 1;
        _data = new byte[TextureLayout.SizeOfLevels(format, width, height, mipmapCount)];
    }

    public TextureFormat format { get; }

    /// <summary>Pixels as the format stores them, all levels one after the other.</summary>
    public void LoadRawData(ReadOnlySpan<byte> data)
    {
        byte[] target = Readable();
        if (data.Length != target.Length) throw new ArgumentException($"Texture '{name}' takes {target.Length} bytes, not {data.Length}");
        data.CopyTo(target);
        _changed = _isAllOld = true;
    }

    /// <summary>Sends changed pixels to the device; afterwards a texture that is no longer readable keeps no copy.</summary>
    public void Apply(bool mipmaps = true, bool noLongerReadable = false)
    {
        Readable();
        if (mipmaps && mipmapCount > 1) _smallerLevelsOld = true;
        _changed = true;
        if (!noLongerReadable) return;
        Require();
        (_data, isReadable) = (null, false);
    }

    internal override bool IsFreed => _data == null && _memory == null && !IsDestroyed;

    /// <summary>A readable texture keeps its pixels, which the program may have changed.</summary>
    internal override void FreeMemory()
    {
        _memory?.Dispose();
        (_memory, _changed, _samplingChanged) = (null, true, true);
    }

    /// <summary>The pixels as they were before <see cref="FreeMemory"/>.</summary>
    internal void Refill(ReadOnlySpan<byte> data) => Upload(data);

    private protected override int Require()
    {
        if (_data != null && _changed) Upload(_data);
        else if (IsFreed) Source?.Return();
        return _memory?.Id ?? 0;
    }

    void Upload(ReadOnlySpan<byte> data)
    {
        var device = Graphics.Device;
        if (_isAllOld || _memory == null || mipmapCount > 1) UploadAll(device, data);
        else if (_oldPart is { } part) UploadPart(device, data, part, _memory.Id);
        (_changed, _isAllOld, _oldPart) = (false, false, null);
    }

    void UploadAll(IGraphicsDevice device, ReadOnlySpan<byte> data)
    {
        _memory ??= new DeviceMemory(DeviceObject.Texture, device.CreateTexture(new TextureShape(width, height, format, mipmapCount)));
        int levels = _smallerLevelsOld ? 1 : mipmapCount, start = 0;
        for (int level = 0; level < levels; level++)
        {
            int size = TextureLayout.LevelSize(format, width, height, level);
            var area = new RectInt(0, 0, Math.Max(1, width >> level), Math.Max(1, height >> level));
            device.WriteTexture(_memory.Id, 0, level, area, data.Slice(start, size));
            start += size;
        }
        if (_smallerLevelsOld) device.GenerateMipmaps(_memory.Id);
    }

    void UploadPart(IGraphicsDevice device, ReadOnlySpan<byte> data, RectInt part, int texture)
    {
        int pixel = TextureLayout.BlockOf(format).Bytes, row = part.width * pixel;
        byte[] pixels = ArrayPool<byte>.Shared.Rent(row * part.height);
        for (int y = 0; y < part.height; y++) data.Slice(((part.y + y) * width + part.x) * pixel, row).CopyTo(pixels.AsSpan(y * row));
        device.WriteTexture(texture, 0, 0, part, pixels.AsSpan(0, row * part.height));
        ArrayPool<byte>.Shared.Return(pixels);
    }

    internal override EngineObject? Duplicate()
    {
        if (_data == null) return null;
        var copy = new Texture2D(width, height, format, mipmapCount > 1) { wrapMode = wrapMode, filterMode = filterMode, anisoLevel = anisoLevel };
        copy.LoadRawData(_data);
        copy._smallerLevelsOld = _smallerLevelsOld;
        return copy;
    }

    internal override void FreeResources()
    {
        _memory?.Dispose();
        (_memory, _data) = (null, null);
    }

    byte[] Readable() => _data ?? throw new InvalidOperationException($"Texture '{name}' is not readable");
}
