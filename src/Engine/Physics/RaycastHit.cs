/*
 * Plain data of one hit; in a default value the collider is null.
 */
namespace Engine;

public partial struct RaycastHit
{
    public Vector3 point, normal;
    public float distance;
    public Collider? collider;
}
