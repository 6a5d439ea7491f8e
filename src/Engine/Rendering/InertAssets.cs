namespace Engine;

/// <summary>Loaded and unloaded with its bundle; nothing runs it.</summary>
public class ComputeShader : EngineObject;

/// <summary>Loaded and unloaded with its bundle; nothing plays it.</summary>
public class VideoClip : EngineObject;

/// <summary>Loaded and unloaded with its bundle; nothing plays it.</summary>
public class PlayableAsset : DataAsset;

/// <summary>Kept without effect beyond its figure, which texts read.</summary>
public class PixelPerfectCamera : Behaviour
{
    public int pixelsPerUnit = 100;
}
