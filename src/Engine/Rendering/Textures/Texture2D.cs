using System;
using System.Buffers;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>Pixels in rows from the bottom.</summary>
public sealed class Texture2D : Texture
{
    static Texture2D? s_white, s_black, s_gray, s_normal;

    /// <summary>All levels one after the other; null once the texture is no longer readable.</summary>
    byte[]? _data;
    DeviceMemory? _memory;

    /// <summary>The next use sends to the device what is old there: everything, a rectangle of the largest level, or nothing.</summary>
    bool _changed = true;
    bool _isAllOld = true;
    RectInt? _oldPart;

    /// <summary>Single pixels of the largest level were written.</summary>
    bool _isLargestNew;
    /// <summary>So the smaller levels do not fit it, and the device makes them.</summary>
    bool _smallerLevelsOld;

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
        (_changed, _isAllOld, _smallerLevelsOld, _isLargestNew) = (true, true, false, false);
    }

    /// <summary>
    /// Sends changed pixels to the device; afterwards a texture that is no longer readable keeps no copy. Smaller levels are
    /// made anew from single pixels that were written, not from raw data, which has them all.
    /// </summary>
    public void Apply(bool mipmaps = true, bool noLongerReadable = false)
    {
        Readable();
        _smallerLevelsOld |= mipmaps && mipmapCount > 1 && _isLargestNew;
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
        if (_isAllOld || _memory == null || mipmapCount > 1 || Math.Max(width, height) > device.LargestTexture) UploadAll(device, data);
        else if (_oldPart is { } part) UploadPart(device, data, part, _memory.Id);
        (_changed, _isAllOld, _oldPart) = (false, false, null);
    }

    /// <summary>What is too large for the device is shown by its smaller levels, if it has them.</summary>
    void UploadAll(IGraphicsDevice device, ReadOnlySpan<byte> data)
    {
        int first = 0, levels = _smallerLevelsOld ? 1 : mipmapCount, start = 0;
        while (Math.Max(width, height) >> first > device.LargestTexture) first++;
        if (first >= levels || !device.Supports(format))
        {
            UploadWhite(device);
            return;
        }
        var shape = new TextureShape(Math.Max(1, width >> first), Math.Max(1, height >> first), format, mipmapCount - first);
        _memory ??= new DeviceMemory(DeviceObject.Texture, device.CreateTexture(shape));
        for (int level = 0; level < levels; level++)
        {
            int size = TextureLayout.LevelSize(format, width, height, level);
            var area = new RectInt(0, 0, Math.Max(1, width >> level), Math.Max(1, height >> level));
            if (level >= first) device.WriteTexture(_memory.Id, 0, level - first, area, data.Slice(start, size));
            start += size;
        }
        if (_smallerLevelsOld) device.GenerateMipmaps(_memory.Id);
    }

    void UploadWhite(IGraphicsDevice device)
    {
        string reason = device.Supports(format)
            ? $"it has {width} x {height} pixels, the graphics device takes {device.LargestTexture} on a side"
            : $"the graphics device does not know its format {format}";
        Debug.LogError($"Texture '{name}' is drawn white: {reason}");
        _memory ??= new DeviceMemory(DeviceObject.Texture, device.CreateTexture(new TextureShape(1, 1, TextureFormat.RGBA32, 1)));
        device.WriteTexture(_memory.Id, 0, 0, new RectInt(0, 0, 1, 1), [255, 255, 255, 255]);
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
        (copy._smallerLevelsOld, copy._isLargestNew) = (_smallerLevelsOld, _isLargestNew);
        return copy;
    }

    internal override void FreeResources()
    {
        _memory?.Dispose();
        (_memory, _data) = (null, null);
    }

    byte[] Readable() => _data ?? throw new InvalidOperationException($"Texture '{name}' is not readable");

    /// <summary>A plain white texture that is always there.</summary>
    public static Texture2D white => Plain(ref s_white, "white", new Color32(255, 255, 255, 255));
    public static Texture2D black => Plain(ref s_black, "black", new Color32(0, 0, 0, 255));
    internal static Texture2D Gray => Plain(ref s_gray, "gray", new Color32(128, 128, 128, 255));
    /// <summary>A normal map without bumps.</summary>
    internal static Texture2D Normal => Plain(ref s_normal, "normal", new Color32(128, 128, 255, 255));

    public Color32 GetPixel32(int x, int y)
    {
        if ((uint)x >= (uint)width || (uint)y >= (uint)height) throw new ArgumentOutOfRangeException(nameof(x), $"Texture '{name}' has no pixel ({x}, {y})");
        return Read(Readable(), y * width + x);
    }

    public Color32[] GetPixels32()
    {
        byte[] data = Readable();
        var pixels = new Color32[width * height];
        for (int i = 0; i < pixels.Length; i++) pixels[i] = Read(data, i);
        return pixels;
    }

    public void SetPixels32(ReadOnlySpan<Color32> pixels) => SetPixels32(0, 0, width, height, pixels);

    /// <summary>Writes a rectangle of the largest level; <see cref="Apply"/> makes it seen.</summary>
    public void SetPixels32(int x, int y, int width, int height, ReadOnlySpan<Color32> pixels)
    {
        byte[] data = Readable();
        if (x < 0 || y < 0 || width < 0 || height < 0 || x + width > this.width || y + height > this.height || pixels.Length < width * height)
            throw new ArgumentException($"{pixels.Length} pixels do not fill the rectangle ({x}, {y}, {width}, {height}) of texture '{name}'");
        for (int row = 0; row < height; row++)
            for (int column = 0; column < width; column++)
                Write(data, (y + row) * this.width + x + column, pixels[row * width + column]);
        if (width == 0 || height == 0) return;
        _isLargestNew = true;
        RectInt old = _oldPart ?? new RectInt(x, y, width, height);
        int left = Math.Min(old.xMin, x), bottom = Math.Min(old.yMin, y);
        _oldPart = new RectInt(left, bottom, Math.Max(old.xMax, x + width) - left, Math.Max(old.yMax, y + height) - bottom);
    }

    Color32 Read(byte[] data, int index) => format switch
    {
        TextureFormat.RGBA32 => MemoryMarshal.Cast<byte, Color32>(data)[index],
        TextureFormat.RGB24 => new Color32(data[index * 3], data[index * 3 + 1], data[index * 3 + 2], 255),
        TextureFormat.R8 => new Color32(data[index], 0, 0, 255),
        TextureFormat.Alpha8 => new Color32(255, 255, 255, data[index]),
        _ => throw new NotSupportedException($"Single pixels of the format {format} cannot be read; texture '{name}'"),
    };

    void Write(byte[] data, int index, Color32 value)
    {
        switch (format)
        {
            case TextureFormat.RGBA32: MemoryMarshal.Cast<byte, Color32>(data.AsSpan())[index] = value; break;
            case TextureFormat.RGB24: (data[index * 3], data[index * 3 + 1], data[index * 3 + 2]) = (value.r, value.g, value.b); break;
            case TextureFormat.R8: data[index] = value.r; break;
            case TextureFormat.Alpha8: data[index] = value.a; break;
            default: throw new NotSupportedException($"Single pixels of the format {format} cannot be written; texture '{name}'");
        }
    }

    static Texture2D Plain(ref Texture2D? texture, string name, Color32 color)
    {
        if (texture != null) return texture;
        // One read instead of four: nearly every material without a picture of its own shows one of these.
        texture = new Texture2D(1, 1, TextureFormat.RGBA32, false) { name = name, filterMode = FilterMode.Point, hideFlags = HideFlags.DontUnloadUnusedAsset };
        texture.SetPixels32([color]);
        return texture;
    }
}
