using Engine;

namespace Morvek.Base;

public class BehaviourCallback_AwakeDestroy : Behaviour
{
    /// <summary>Heard for every object that has this component.</summary>
    public static BetterEvent<GameObject> onAwake;
    /// <summary>For whoever destroys the object, to be called before.</summary>
    [NotStored] public BetterEvent<GameObject> onPreDestroy;
    [NotStored] public BetterEvent<GameObject> onDestroy;

    void Awake() => onAwake.Invoke(gameObject);
    void OnDestroy() => onDestroy.Invoke(gameObject);
}
