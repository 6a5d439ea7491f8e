using System;

namespace Engine;

public enum DeviceType { Unknown = 0, Handheld = 1, Console = 2, Desktop = 3 }

public enum OperatingSystemFamily { Other = 0, MacOSX = 1, Windows = 2, Linux = 3 }

/// <summary>The hardware of a host, as the program is told of it.</summary>
public sealed record DeviceProfile
{
    public string Model { get; init; } = "Desktop";
    public string Name { get; init; } = "Desktop";
    public DeviceType Type { get; init; } = DeviceType.Desktop;
    /// <summary>"n/a" when the device gives none.</summary>
    public string UniqueId { get; init; } = "n/a";
    public string OperatingSystem { get; init; } = "Linux";
    public OperatingSystemFamily Family { get; init; } = OperatingSystemFamily.Linux;
    public string ProcessorType { get; init; } = "";
    /// <summary>0 takes the number of this computer.</summary>
    public int ProcessorCount { get; init; }
    /// <summary>In MHz.</summary>
    public int ProcessorFrequency { get; init; } = 2400;
    /// <summary>In MB.</summary>
    public int SystemMemory { get; init; } = 8192;
    public int GraphicsMemory { get; init; } = 2048;

    public string GraphicsName { get; init; } = "OpenGL";
    public string GraphicsVendor { get; init; } = "";
    public int GraphicsId { get; init; }
    public int GraphicsVendorId { get; init; }
    public string GraphicsVersion { get; init; } = "OpenGL 3.3 core";
    public int ShaderLevel { get; init; } = 45;
    public GraphicsTier GraphicsTier { get; init; } = GraphicsTier.Tier3;
    public int LargestTexture { get; init; } = 8192;
    public TextureFormat[] TextureFormats { get; init; } = Enum.GetValues<TextureFormat>();

    public bool HasVibrator { get; init; }
    public bool HasMotionSensors { get; init; }
    public bool HasLocation { get; init; }
}
