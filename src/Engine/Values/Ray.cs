/*
 * Holds a start point and a direction, whose length stays as given.
 */
namespace Engine;

public partial struct Ray
{
    public Vector3 origin, direction;

    public Ray(Vector3 origin, Vector3 direction) => (this.origin, this.direction) = (origin, direction);
}
