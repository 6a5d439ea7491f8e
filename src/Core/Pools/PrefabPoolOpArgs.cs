using Engine;

namespace Morvek.Core;

/// <summary>Where something stands in the world.</summary>
public struct TransformWorldPose(Vector3 position, Quaternion rotation)
{
    public static readonly TransformWorldPose Default = new(Vector3.zero, Quaternion.identity);

    public Vector3 position = position;
    public Quaternion rotation = rotation;
}

/// <summary>Further arguments of a spawn.</summary>
public struct PrefabPoolOpArgs
{
    public TransformWorldPose? pose;
    public SubscribeArgs? subscribeArgs;
}
