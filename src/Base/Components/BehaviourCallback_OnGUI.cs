using Engine;

namespace Morvek.Base;

public class BehaviourCallback_OnGUI : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onGUI;

    void OnGUI() => CallbackGuard.Call(ref onGUI, gameObject);
}
