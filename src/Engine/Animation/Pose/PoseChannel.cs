namespace Engine;

/// <summary>
/// One animated property of one component, while the clips of a frame are added up. Each of its numbers goes by itself: clips may move some and leave
/// the others alone.
/// </summary>
struct PoseChannel(Component target, PropertyAccess access)
{
    const int AllLanes = (1 << ClipTrack.Lanes) - 1;

    /// <summary>What the numbers were before clips moved them.</summary>
    Vector4 _found = access.Read(target);
    /// <summary>The numbers that clips moved in the last frame, and in this one.</summary>
    int _movedBefore, _moved;
    Vector4 _value;
    /// <summary>Of the present layer.</summary>
    Vector4 _sum, _weights;

    /// <param name="unmoved">
    /// The weight of states that were there before this one came. Those that do not move a number leave it as it was found: so a fade begins there.
    /// </param>
    internal void Add(ClipTrack track, float time, float weight, float unmoved, bool isAdditive)
    {
        Vector4 value = track.Evaluate(time);
        if (isAdditive)
        {
            Vector4 first = track.Evaluate(0);
            value = access.IsRotation ? (Quaternion.Inverse(first.ToQuaternion()) * value.ToQuaternion()).ToVector() : value - first;
        }
        int lanes = access.IsRotation ? AllLanes : track.Moved;
        Vector4 start = Find(lanes);
        if (isAdditive) start = access.IsRotation ? Quaternion.identity.ToVector() : default;
        for (int i = 0; i < ClipTrack.Lanes; i++)
        {
            if ((lanes & 1 << i) != 0 && _weights[i] == 0) (_sum[i], _weights[i]) = (start[i] * unmoved, unmoved);
        }
        // A rotation and its negative are the same: they must not cancel each other out.
        if (access.IsRotation && Vector4.Dot(_sum, value) < 0) value = -value;
        for (int i = 0; i < ClipTrack.Lanes; i++)
        {
            if ((lanes & 1 << i) != 0) (_sum[i], _weights[i]) = (_sum[i] + value[i] * weight, _weights[i] + weight);
        }
    }

    /// <summary>Lays what was added since the last layer over what there is.</summary>
    internal void EndLayer(float weight, bool isAdditive)
    {
        if (_weights == default) return;
        Vector4 below = default, layer = default;
        for (int i = 0; i < ClipTrack.Lanes; i++)
        {
            below[i] = layer[i] = (_moved & 1 << i) != 0 ? _value[i] : _found[i];
            if (_weights[i] <= 0) continue;
            layer[i] = _sum[i] / _weights[i];
            if (isAdditive && !access.IsRotation) layer[i] += below[i];
            _moved |= 1 << i;
        }
        if (access.IsRotation)
        {
            Quaternion turned = layer.ToQuaternion().normalized;
            _value = (isAdditive
                ? below.ToQuaternion() * Quaternion.Slerp(Quaternion.identity, turned, weight)
                : Quaternion.Slerp(below.ToQuaternion(), turned, weight)).ToVector();
        }
        else
        {
            _value = below + (layer - below) * weight;
        }
        _sum = _weights = default;
    }

    internal void Write()
    {
        (_movedBefore, int moved, _moved) = (_moved, _moved, 0);
        if (moved == 0 || target.IsDestroyed) return;
        if (moved != AllLanes)
        {
            Vector4 now = access.Read(target);
            for (int i = 0; i < ClipTrack.Lanes; i++)
            {
                if ((moved & 1 << i) == 0) _value[i] = now[i];
            }
        }
        access.Write(target, _value);
    }

    /// <summary>Numbers that no clip moved in the last frame may have got another value since they were found.</summary>
    Vector4 Find(int lanes)
    {
        int fresh = lanes & ~(_movedBefore | _moved);
        if (fresh == 0 || target.IsDestroyed) return _found;
        Vector4 now = access.Read(target);
        for (int i = 0; i < ClipTrack.Lanes; i++)
        {
            if ((fresh & 1 << i) != 0) _found[i] = now[i];
        }
        return _found;
    }
}

static class RotationNumbers
{
    internal static Quaternion ToQuaternion(this Vector4 v) => new(v.x, v.y, v.z, v.w);
    internal static Vector4 ToVector(this Quaternion q) => new(q.x, q.y, q.z, q.w);
}
