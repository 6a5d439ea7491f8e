using Engine;
using Morvek.Base;
using ZUVovadar;

namespace GOActions;

/// <summary>Passes an event of an animation on to the actions of all objects that are tagged for it.</summary>
public sealed class GOA_AnimEventSender : Behaviour
{
    const string ReceiverTag = "AnimEvent_Receiver";

    /// <param name="flag">Which of the tagged objects.</param>
    public void AnimEvent_Broadcast(string flag)
    {
        using var receivers = GlobalBuffer<GameObject>.Get();
        GOU_CustomTag.FindGameObjectsWithCustomTag(ReceiverTag, receivers, false, false, new GOU_CustomTag.Flags(flag));
        foreach (GameObject receiver in receivers)
        {
            if (receiver != null && receiver.TryGetComponent(out GOA_SimpleAction? action)) action.Invoke();
        }
    }
}

/// <summary>Marks what has a time of its own.</summary>
public sealed class GOA_AttachTimeControl : Behaviour;
