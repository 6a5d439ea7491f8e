using Engine;

namespace Morvek.Base;

public class BehaviourCallback_Update : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onUpdate, onLateUpdate;

    void Update() => CallbackGuard.Call(ref onUpdate, gameObject);
    void LateUpdate() => CallbackGuard.Call(ref onLateUpdate, gameObject);
}
