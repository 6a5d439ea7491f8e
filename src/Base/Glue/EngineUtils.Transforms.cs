using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    public struct TransformData
    {
        public Vector3 position;
        public Quaternion rotation;
        public Vector3 scale;
    }

    /// <summary>Position and rotation in the world, scale as the object has it.</summary>
    public static TransformData GetTransformData(Transform trans) => new() { position = trans.position, rotation = trans.rotation, scale = trans.localScale };

    public static Transform Reset(Transform trans)
    {
        trans.localScale = Vector3.one;
        trans.SetLocalPositionAndRotation(Vector3.zero, Quaternion.identity);
        return trans;
    }

    public static GameObject ResetTransform(GameObject gameObject)
    {
        Reset(gameObject.transform);
        return gameObject;
    }

    public static void CopyTransform(Transform from, Transform to)
    {
        to.SetParent(from.parent);
        to.SetLocalPositionAndRotation(from.localPosition, from.localRotation);
        to.localScale = from.localScale;
    }

    public static void CopyTransformSRT(Transform from, Transform to)
    {
        to.SetPositionAndRotation(from.position, from.rotation);
        to.localScale = from.localScale;
    }

    /// <summary>The scale in x that all parents give together; flat ones are passed over.</summary>
    public static float GetTransformScaleX(Transform trans)
    {
        float result = 1;
        for (Transform? at = trans; at != null; at = at.parent)
        {
            float world = at.lossyScale.x, local = at.localScale.x;
            if (world > float.Epsilon) return result * (local / world);
            if (local > float.Epsilon) result *= local;
        }
        return result;
    }

    public static Transform? ResetLossyScale(Transform? trans)
    {
        if (trans == null) return trans;
        Vector3 local = trans.localScale, world = trans.lossyScale;
        trans.localScale = new Vector3(local.x / NotZero(world.x), local.y / NotZero(world.y), local.z / NotZero(world.z));
        return trans;
    }

    /// <summary>A new child stands at the world's origin.</summary>
    public static Transform RequireChildTransform(Transform parent, string childName)
    {
        Transform? found = parent.Find(childName);
        if (found != null) return found;
        Transform child = new GameObject(childName).transform;
        child.SetParent(parent);
        return child;
    }

    static float NotZero(float value) => value == 0 ? 1 : value;
}
