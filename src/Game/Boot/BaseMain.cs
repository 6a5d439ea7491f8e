namespace PlumeGame;

/// <summary>The root game behaviour: it owns the first and the last word of every frame.</summary>
public class BaseMain : IBaseMain
{
    public static new void ExportAPIs() => API_CreateInstance = static () => new BaseMain();

    public override void Awake() { }
    public override void OnApplicationQuit() { }
    public override void OnDestroy() { }
    public override void OnGUI() { }
    public override void Update() { }
    public override void LateUpdate() { }
    public override void OnApplicationPause(bool status) { }
    public override void PostEnter() { }
    public override void PostExit() { }

    public virtual void OnEnter() { }
    public virtual void OnExit() { }
    public virtual void OnUpdate(float dt) { }
    public virtual void OnLateUpdate() { }
    public virtual void OnPause(bool pause) { }
}
