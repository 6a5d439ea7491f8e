using Engine;

namespace Morvek.Base;

public class BehaviourCallback_Rendering : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onPreCull, onPreRender, onPostRender;

    void OnPreCull() => CallbackGuard.CallQuietly(onPreCull, gameObject);
    void OnPreRender() => CallbackGuard.CallQuietly(onPreRender, gameObject);
    void OnPostRender() => CallbackGuard.CallQuietly(onPostRender, gameObject);
}
