using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Named values that a component tells about its object.</summary>
public interface IPropertySet
{
    /// <summary>An empty value for an unknown name.</summary>
    SValue GetProperty(string name);

    /// <summary>Adds all properties to the list, and gives their number.</summary>
    int GetAllProperties(List<(string, SValue)> list);
}

/// <summary>The plane on which its object lies.</summary>
public sealed class GOU_VisualPlane : Behaviour, IPropertySet
{
    const string PlaneName = "plane";

    /// <summary>The normal, and the distance from the plane to the world's origin along it.</summary>
    public Vector4 plane
    {
        get
        {
            Vector3 normal = transform.up;
            return new Vector4(normal.x, normal.y, normal.z, -Vector3.Dot(normal, transform.position));
        }
    }

    public SValue GetProperty(string name) => name == PlaneName ? SValue.Ctor(plane) : default;

    public int GetAllProperties(List<(string, SValue)> list)
    {
        list.Add((PlaneName, SValue.Ctor(plane)));
        return 1;
    }
}
