namespace Morvek.Core;

/// <summary>The engine callback that is running.</summary>
public enum BehaviourCallType
{
    None = 0,
    FixedUpdate = 5,
    Update = 28,
    LateUpdate = 33,
    ApplicationQuit = 34,
}
