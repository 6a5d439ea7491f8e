using System;

namespace Engine;

/// <summary>The device, as its profile describes it. Reports list these properties by reflection.</summary>
public static class SystemInfo
{
    static DeviceProfile Device => Application.Profile.Device;

    public static string deviceModel => Device.Model;
    public static string deviceName => Device.Name;
    public static DeviceType deviceType => Device.Type;
    /// <summary>"n/a" when the device gives none.</summary>
    public static string deviceUniqueIdentifier => Device.UniqueId;
    public static string operatingSystem => Device.OperatingSystem;
    public static OperatingSystemFamily operatingSystemFamily => Device.Family;
    public static string processorType => Device.ProcessorType;
    public static int processorCount => Device.ProcessorCount > 0 ? Device.ProcessorCount : Environment.ProcessorCount;
    /// <summary>In MHz.</summary>
    public static int processorFrequency => Device.ProcessorFrequency;
    /// <summary>In MB.</summary>
    public static int systemMemorySize => Device.SystemMemory;
    /// <summary>In MB.</summary>
    public static int graphicsMemorySize => Device.GraphicsMemory;

    public static int graphicsDeviceID => Device.GraphicsId;
    public static string graphicsDeviceName => Device.GraphicsName;
    public static string graphicsDeviceType => "OpenGL";
    public static string graphicsDeviceVendor => Device.GraphicsVendor;
    public static int graphicsDeviceVendorID => Device.GraphicsVendorId;
    public static string graphicsDeviceVersion => Device.GraphicsVersion;
    public static int graphicsShaderLevel => Device.ShaderLevel;
    public static bool graphicsUVStartsAtTop => false;
    public static int maxTextureSize => Math.Min(Device.LargestTexture, Graphics.Device.LargestTexture);
    public static string npotSupport => "Full";
    public static int supportedRenderTargetCount => 4;
    public static bool supports3DTextures => false;
    public static bool supportsComputeShaders => false;
    public static bool supportsInstancing => true;
    public static bool supportsShadows => true;
    public static bool supportsSparseTextures => false;

    public static bool supportsAccelerometer => Device.HasMotionSensors;
    public static bool supportsGyroscope => Device.HasMotionSensors;
    public static bool supportsLocationService => Device.HasLocation;
    public static bool supportsVibration => Device.HasVibrator;

    /// <summary>What the device is said to take; assets hold another form for the card that really draws.</summary>
    public static bool SupportsTextureFormat(TextureFormat format) => Array.IndexOf(Device.TextureFormats, format) >= 0;

    /// <summary>What the renderer can really make.</summary>
    public static bool SupportsRenderTextureFormat(RenderTextureFormat format) => Graphics.Device.Supports(format);
}
