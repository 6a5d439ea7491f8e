namespace Engine;

/// <summary>One animated property of one component, while the clips of a frame are added up.</summary>
struct PoseChannel(Component target, PropertyAccess access)
{
    readonly Vector4 _rest = access.Read(target);
    int _lanes;
    Vector4 _sum, _value;
    float _weight;
    bool _isSet;

    internal void Add(ClipTrack track, float time, float weight, bool isAdditive)
    {
        Vector4 value = track.Evaluate(time);
        if (isAdditive)
        {
            Vector4 first = track.Evaluate(0);
            value = access.IsRotation ? (Quaternion.Inverse(first.ToQuaternion()) * value.ToQuaternion()).ToVector() : value - first;
        }
        for (int i = 0; i < ClipTrack.Lanes; i++)
        {
            if (track.Curves[i] != null) _lanes |= 1 << i;
        }
        // A rotation and its negative are the same: they must not cancel each other out.
        if (access.IsRotation && Vector4.Dot(_sum, value) < 0) value = -value;
        _sum += value * weight;
        _weight += weight;
    }

    /// <summary>Lays what was added since the last layer over what there is.</summary>
    internal void EndLayer(float weight, bool isAdditive)
    {
        if (_weight <= 0) return;
        Vector4 layer = _sum / _weight, below = _isSet ? _value : _rest;
        if (access.IsRotation)
        {
            Quaternion turned = layer.ToQuaternion().normalized;
            _value = (isAdditive
                ? below.ToQuaternion() * Quaternion.Slerp(Quaternion.identity, turned, weight)
                : Quaternion.Slerp(below.ToQuaternion(), turned, weight)).ToVector();
        }
        else
        {
            _value = isAdditive ? below + layer * weight : below + (layer - below) * weight;
        }
        (_sum, _weight, _isSet) = (default, 0, true);
    }

    internal void Write()
    {
        if (!_isSet) return;
        _isSet = false;
        if (target.IsDestroyed) return;
        const int AllLanes = (1 << ClipTrack.Lanes) - 1;
        if (_lanes != AllLanes && !access.IsRotation)
        {
            Vector4 now = access.Read(target);
            for (int i = 0; i < ClipTrack.Lanes; i++)
            {
                if ((_lanes & 1 << i) == 0) _value[i] = now[i];
            }
        }
        _lanes = 0;
        access.Write(target, _value);
    }
}

static class RotationNumbers
{
    internal static Quaternion ToQuaternion(this Vector4 v) => new(v.x, v.y, v.z, v.w);
    internal static Vector4 ToVector(this Quaternion q) => new(q.x, q.y, q.z, q.w);
}
