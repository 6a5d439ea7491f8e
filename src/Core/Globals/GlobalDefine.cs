using System.Collections.Generic;
using Engine;

namespace Morvek.Core;

/// <summary>Shared curves and temporary collections. Main thread only. Clear a collection before using it.</summary>
public static class GlobalDefine
{
    /// <summary>Means that no curve was set; readers compare by reference.</summary>
    public static readonly AnimationCurve curve01 = AnimationCurve.Linear(0, 0, 1, 1);
    public static readonly Keyframe[] keyframe2 = [new Keyframe(0, 0), new Keyframe(1, 1)];
    public static readonly HashSet<long> _int64HashSet = [];
    public static readonly HashSet<string> _stringHashSet = [];
    public static readonly HashSet<object> _objectHashSet = new(ReferenceEqualityComparer.Instance);
    public static readonly HashSet<int> _intHashSet = [];
    public static readonly Dictionary<object, int> _objectIntDict = [];
    public static readonly Dictionary<int, object> _intObjectDict = [];

    public static HashSet<string> stringHashSet
    {
        get
        {
            _stringHashSet.Clear();
            return _stringHashSet;
        }
    }
}
