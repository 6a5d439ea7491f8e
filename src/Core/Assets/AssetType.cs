namespace Morvek.Core;

/// <summary>What kind of asset a file is. Manifests store the numbers.</summary>
public enum AssetType
{
    Unknown = 0,
    Mix = 1,
    Texture = 2,
    Mesh = 3,
    Model = 4,
    Shader = 5,
    AudioClip = 6,
    AnimationClip = 7,
    Font = 8,
    Controller = 9,
    Material = 10,
    Text = 11,
    Bin = 12,
    Prefab = 13,
    Level = 14,
    Script = 15,
    Video = 16,
    Generic = 17,
    Avatar = 18,
    AudioMixer = 19,
    Playable = 20,
    ShaderVariants = 21,
    AvatarMask = 22,
    ComputeShader = 23,
    ShaderGraph = 24,
    RenderTexture = 25,
}
