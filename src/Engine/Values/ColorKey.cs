/*
 * Pairs a colour with a time; both are stored as given.
 */
namespace Engine;

public struct ColorKey(Color color, float time)
{
    public Color color = color;
    public float time = time;
}
