/*
 * Pairs an opacity with a time; both are stored as given, unchecked.
 */
namespace Engine;

public struct AlphaKey(float alpha, float time)
{
    public float alpha = alpha, time = time;
}
