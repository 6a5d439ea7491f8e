using System;
using Engine;

namespace Morvek.Base;

public class BehaviourCallback_Update : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onUpdate, onLateUpdate;

    void Update() => onUpdate.Invoke(gameObject);
    void LateUpdate() => onLateUpdate.Invoke(gameObject);
}

public class BehaviourCallback_AwakeDestroy : Behaviour
{
    /// <summary>Heard for every object that has this component.</summary>
    public static BetterEvent<GameObject> onAwake;
    /// <summary>Raised by the code that destroys the object, before it does.</summary>
    [NotStored] public BetterEvent<GameObject> onPreDestroy;
    [NotStored] public BetterEvent<GameObject> onDestroy;

    void Awake() => onAwake.Invoke(gameObject);
    void OnDestroy() => onDestroy.Invoke(gameObject);
}

public class BehaviourCallback_OnGUI : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onGUI;

    void OnGUI() => onGUI.Invoke(gameObject);
}

/// <summary>Hands the camera's picture to listeners, one of whom must fill the destination. Without any it stays as it is.</summary>
public class BehaviourCallback_OnRenderImage : Behaviour
{
    [NotStored] public BetterEvent<RenderTexture, RenderTexture> onRenderImage;

    void OnRenderImage(RenderTexture source, RenderTexture destination)
    {
        if (onRenderImage) onRenderImage.Invoke(source, destination);
        else Graphics.Blit(source, destination);
    }
}

public class BehaviourCallback_PreCull : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onPreCull;

    void OnPreCull() => onPreCull.Invoke(gameObject);
}

public class BehaviourCallback_Rendering : Behaviour
{
    [NotStored] public BetterEvent<GameObject> onPreCull, onPreRender, onPostRender;

    void OnPreCull() => onPreCull.Invoke(gameObject);
    void OnPreRender() => onPreRender.Invoke(gameObject);
    void OnPostRender() => onPostRender.Invoke(gameObject);
}

public class BehaviourCallback_RepeatingInvoker : Behaviour
{
    /// <summary>Seconds to the first call, and from one to the next.</summary>
    public float time, repeatRate = 1;
    public bool startOnAwake;
    /// <summary>Tells readers of the scene what the calls are for.</summary>
    public string description = "";
    [NotStored] public BetterEvent<GameObject> onInvoke;

    public void StartInvoke()
    {
        CancelInvoke(nameof(Invoke));
        (time, repeatRate) = (Math.Max(0, time), Math.Max(0.0001f, repeatRate));
        InvokeRepeating(nameof(Invoke), time, repeatRate);
    }

    public bool IsInvoking() => IsInvoking(nameof(Invoke));

    /// <summary>False when nothing was running.</summary>
    public bool StopInvoke()
    {
        bool wasRunning = IsInvoking();
        if (wasRunning) CancelInvoke(nameof(Invoke));
        return wasRunning;
    }

    public void Invoke() => onInvoke.Invoke(gameObject);

    void Awake()
    {
        if (startOnAwake) StartInvoke();
    }
}
