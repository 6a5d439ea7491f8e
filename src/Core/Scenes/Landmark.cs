/*
 * Collects points and turns ground coordinates into positions at height 0. Flat points go through
 * GetLandmarkPosition, whereas Vector3 points are stored as they are, height included.
 */
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>Marked points of a place, on flat ground.</summary>
public sealed class Landmark : BehaviourSingleton<Landmark>
{
    public float m_size = 0.1f;
    public List<Vector3> m_points = [];

    public void AddPoint(Vector3 point) => m_points.Add(point);
    public void AddPoint(Vector2 point) => m_points.Add(GetLandmarkPosition(point));
    public void AddPoints(List<Vector3> points) => m_points.AddRange(points);

    public void AddPoints(List<Vector2> points)
    {
        foreach (Vector2 point in points) AddPoint(point);
    }

    public void Clear() => m_points.Clear();

    /// <summary>
    /// The second coordinate becomes z: (3, 5) gives (3, 0, 5).
    /// </summary>
    public static Vector3 GetLandmarkPosition(Vector2 p) => GetLandmarkPosition(p.x, p.y);
    /// <summary>
    /// Drops the height: (3, 7, 5) gives (3, 0, 5).
    /// </summary>
    public static Vector3 GetLandmarkPosition(Vector3 p) => GetLandmarkPosition(p.x, p.z);
    public static Vector3 GetLandmarkPosition(float x, float z) => new(x, 0, z);

    /// <summary>No terrain is known here: always false, with flat ground.</summary>
    public static bool GetHeightOnTerrain(float x, float z, out float height) => GetHeightOnTerrain(x, z, out height, out _);

    /// <inheritdoc cref="GetHeightOnTerrain(float, float, out float)"/>
    public static bool GetHeightOnTerrain(float x, float z, out float height, out Vector3 normal)
    {
        (height, normal) = (0, Vector3.up);
        // Height 0 and an upward normal are set all the same, so callers that ignore the result
        // get flat ground.
        return false;
    }
}
