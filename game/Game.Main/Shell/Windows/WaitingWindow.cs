using Engine;

namespace PlumeGame;

/// <summary>A leaf that turns while the player has to wait.</summary>
sealed class WaitingWindow : UiWindow
{
    const float DegreesPerSecond = 150;

    void Update() => transform.Find("Leaf")!.localEulerAngles = new Vector3(0, 0, -DegreesPerSecond * Time.unscaledTime);
}
