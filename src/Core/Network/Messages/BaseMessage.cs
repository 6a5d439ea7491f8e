using System;
using Morvek.Base;

namespace Network;

/// <summary>Numbers of messages; on the line they have 16 bits. The game names them.</summary>
public enum MessageBaseType { MSG_Undefined = 0 }

public interface IBaseMessage
{
    MessageBaseType GetId();
}

public delegate void NetMessageHandler(BaseMessage msg);
/// <summary>True when the message was handled.</summary>
public delegate bool NetMessageDefaultHandler(BaseMessage msg);
public delegate void NetMessageProxyHandler(BaseMessageProxy msg);

public abstract class SerializeAble
{
    /// <summary>Writes the body. Gives its length, or a negative number when there is none.</summary>
    public abstract int Serialize(FastestBinaryWriter writer);

    public abstract int Deserialize(FastestBinaryReader reader);

    /// <summary>Makes the object ready for the next use.</summary>
    public virtual void DoReset() { }
}

/// <summary>What client and game server send each other. The classes of messages are the game's.</summary>
public abstract class BaseMessage : SerializeAble, IBaseMessage
{
    /// <summary>No message that the client sends is longer, with its head.</summary>
    public const int BYTE_BUFFER_SIZE = 40960;
    public const int MAX_STRING_LEN = 32768;

    public delegate BaseMessage? CreateFunc(FastestBinaryReader reader);

    public override int Serialize(FastestBinaryWriter writer) => throw new NotSupportedException($"{GetType().Name} cannot be sent");
    public override int Deserialize(FastestBinaryReader reader) => throw new NotSupportedException($"{GetType().Name} cannot be received");
    public abstract MessageBaseType GetId();
}
