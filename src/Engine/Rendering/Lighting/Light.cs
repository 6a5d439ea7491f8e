namespace Engine;

/// <summary>A directional or point light of the built-in shading. Switched off it lights nothing, but its fields stay readable.</summary>
public sealed class Light : Behaviour
{
    public LightType type { get; set; } = LightType.Directional;
    public Color color { get; set => field = value.Or(field); } = new(1, 1, 1, 1);
    public float intensity { get; set => field = value.Or(field); } = 1;
    public float range { get; set => field = float.IsNaN(value) ? field : value; } = 10;
    public int cullingMask { get; set; } = -1;

    // Kept without effect.
    public float spotAngle { get; set => field = value.Or(field); } = 30;
    public float bounceIntensity { get; set => field = value.Or(field); } = 1;
    public LightRenderMode renderMode { get; set; }
    public LightShadows shadows { get; set; }

    internal override void EngineEnable() => LightSelector.Add(this);
    internal override void EngineDisable() => LightSelector.Remove(this);
}

public enum LightType { Spot = 0, Directional = 1, Point = 2 }

public enum LightRenderMode { Auto = 0, ForcePixel = 1, ForceVertex = 2 }

public enum LightShadows { None = 0, Hard = 1, Soft = 2 }
