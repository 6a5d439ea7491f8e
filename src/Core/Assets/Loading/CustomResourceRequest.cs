using Engine;

namespace Morvek.Core;

/// <summary>A request for a built-in resource that is done when its own wait is over.</summary>
public class CustomResourceRequest : ResourceRequest
{
    public CustomYieldInstruction? customYieldInstruction { get; set; }

    public override bool isDone => customYieldInstruction is not { keepWaiting: true };

    public static bool CheckDone(AsyncOperation op) => op.isDone;

    /// <summary>A request that waits for something else has no priority.</summary>
    public static void SetPriority(AsyncOperation op, int priority)
    {
        if (op is not CustomResourceRequest) op.priority = priority;
    }
}
