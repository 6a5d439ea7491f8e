/*
 * Finds the point of a triangle nearest to a given one from dot products alone, without a square
 * root or a plane normal.
 */
using Engine;

namespace Morvek.Base;

public static partial class MathLib
{
    /// <summary>Finds out in which region around the triangle the point lies: at a corner, along an edge, or over the face.</summary>
    public static void ClosestPointOnTriangleToPoint(in Vector3 vertex1, in Vector3 vertex2, in Vector3 vertex3, in Vector3 point, out Vector3 result)
    {
        Vector3 edge2 = vertex2 - vertex1, edge3 = vertex3 - vertex1;
        Vector3 from1 = point - vertex1, from2 = point - vertex2, from3 = point - vertex3;
        float d1 = Vector3.Dot(edge2, from1), d2 = Vector3.Dot(edge3, from1);
        float d3 = Vector3.Dot(edge2, from2), d4 = Vector3.Dot(edge3, from2);
        float d5 = Vector3.Dot(edge2, from3), d6 = Vector3.Dot(edge3, from3);
        // Each is the unscaled weight of the vertex with its number, zero or less when the point
        // lies beyond the opposite edge.
        float area3 = d1 * d4 - d3 * d2, area2 = d5 * d2 - d1 * d6, area1 = d3 * d6 - d5 * d4;
        if (d1 <= 0 && d2 <= 0) result = vertex1;
        else if (d3 >= 0 && d4 <= d3) result = vertex2;
        else if (area3 <= 0 && d1 >= 0 && d3 <= 0) result = vertex1 + edge2 * (d1 / (d1 - d3));
        else if (d6 >= 0 && d5 <= d6) result = vertex3;
        else if (area2 <= 0 && d2 >= 0 && d6 <= 0) result = vertex1 + edge3 * (d2 / (d2 - d6));
        else if (area1 <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) result = vertex2 + (vertex3 - vertex2) * ((d4 - d3) / (d4 - d3 + (d5 - d6)));
        else
        {
            // The weights sum to 1 after scaling. For corners (0,0,0), (4,0,0), (0,4,0) and point
            // (1,1,5) they are 128, 64 and 64, which gives (1,1,0).
            float scale = 1 / (area1 + area2 + area3);
            result = vertex1 + edge2 * (area2 * scale) + edge3 * (area3 * scale);
        }
    }
}
