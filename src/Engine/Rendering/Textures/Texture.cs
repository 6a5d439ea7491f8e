/*
 * Keeps the size and sampling settings that textures have in common and gives out a device id that
 * is up to date. Reading DeviceId runs the subclass's Require, which makes or refreshes the
 * device's texture, and then sends the sampling settings if _samplingChanged is set.
 */
using System;

namespace Engine;

public abstract class Texture : EngineObject
{
    TextureWrapMode _wrapMode;
    FilterMode _filterMode = FilterMode.Bilinear;
    int _anisoLevel = 1;
    string? _lastFault;
    /// <summary>
    /// Starts true so that a new device texture gets its settings; a subclass that drops its device
    /// memory must set it again.
    /// </summary>
    private protected bool _samplingChanged = true;

    public virtual int width { get; set; }
    public virtual int height { get; set; }
    public int mipmapCount { get; private protected set; } = 1;
    public bool isReadable { get; private protected set; } = true;

    public TextureWrapMode wrapMode
    {
        get => _wrapMode;
        set => (_wrapMode, _samplingChanged) = (value, true);
    }

    public FilterMode filterMode
    {
        get => _filterMode;
        set => (_filterMode, _samplingChanged) = (value, true);
    }

    public int anisoLevel
    {
        get => _anisoLevel;
        set => (_anisoLevel, _samplingChanged) = (value, true);
    }

    /// <summary>The device's texture with all changes so far; 0 when there is none, or when it cannot be made, which is told once.</summary>
    internal int DeviceId
    {
        get
        {
            int id = IsDestroyed ? 0 : TryRequire();
            // With id 0 the flag stays set, so the settings are sent once there is a texture.
            if (id == 0 || !_samplingChanged) return id;
            // Trilinear blends between levels, and a single level leaves nothing to blend. The
            // property still returns Trilinear.
            var filter = mipmapCount == 1 && _filterMode == FilterMode.Trilinear ? FilterMode.Bilinear : _filterMode;
            Graphics.Device.SetSampling(id, filter, _wrapMode, _anisoLevel);
            _samplingChanged = false;
            return id;
        }
    }

    int TryRequire()
    {
        try
        {
            return Require();
        }
        catch (Exception failure)
        {
            // Only a repeat of the last message is held back: faults A, A, B, A give three log
            // entries.
            if (failure.Message != _lastFault) Debug.LogError($"Texture '{name}' is drawn as if it were missing: {failure.Message}");
            _lastFault = failure.Message;
            return 0;
        }
    }

    private protected abstract int Require();
}
