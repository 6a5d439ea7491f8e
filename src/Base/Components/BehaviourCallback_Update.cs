/*
 * Passes the engine's Update and LateUpdate on, each to its own event.
 */
using Engine;

namespace Morvek.Base;

public class BehaviourCallback_Update : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onUpdate, onLateUpdate;

    void Update() => onUpdate.Invoke(gameObject);
    void LateUpdate() => onLateUpdate.Invoke(gameObject);
}
