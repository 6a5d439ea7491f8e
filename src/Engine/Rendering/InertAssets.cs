namespace Engine;

/// <summary>Loaded and unloaded with its bundle; nothing runs it.</summary>
public partial class ComputeShader : EngineObject;

/// <summary>Loaded and unloaded with its bundle; nothing plays it.</summary>
public partial class VideoClip : EngineObject;

/// <summary>Loaded and unloaded with its bundle; nothing plays it.</summary>
public partial class PlayableAsset : DataAsset;

/// <summary>Kept without effect beyond its figure, which texts read.</summary>
public partial class PixelPerfectCamera : Behaviour
{
    public int pixelsPerUnit = 100;
}
