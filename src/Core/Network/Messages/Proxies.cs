using System;
using Morvek.Base;

namespace Network;

/// <summary>One class of messages, as the game tells it: how to get its fields out of a message and into one.</summary>
/// <param name="from">Makes a pooled dataset, which belongs to the caller.</param>
/// <param name="to">Fills the one message of its class that is there for sending.</param>
public sealed class ExportType(string name, MessageBaseType id, Func<BaseMessage, Dataset> from, Func<Dataset, BaseMessage> to)
{
    public readonly string name = name;
    public readonly MessageBaseType id = id;
    public readonly Func<BaseMessage, Dataset> from = from;
    public readonly Func<Dataset, BaseMessage> to = to;
}

/// <summary>A message to send, for code that does not know the game's class. It never writes itself: the game's message goes out in its place.</summary>
public abstract class BaseMessageSendData : BaseMessage
{
    protected internal ExportType? _exportType;

    public override int Serialize(FastestBinaryWriter writer) => -1;

    /// <summary>0 when the game has no such message.</summary>
    public override MessageBaseType GetId() => FindExportType()?.id ?? MessageBaseType.MSG_Undefined;

    /// <summary>The fields by their names, in a pooled dataset that belongs to the caller.</summary>
    public abstract Dataset FromInstance();

    public BaseMessage? GetSharedInstanceToSend()
    {
        Dataset fields = FromInstance();
        try
        {
            return FindExportType()?.to(fields);
        }
        finally
        {
            NetProtoBridge.Release(fields);
        }
    }

    /// <summary>Asked for until there is one, as a message can be made before the game's code is loaded.</summary>
    ExportType? FindExportType() => _exportType ??= NetProtoBridge.GetTypeInfo(GetType().Name);
}

/// <summary>A received message, for code that does not know the game's class.</summary>
public abstract class BaseMessageProxy
{
    protected ExportType? _exportType;

    public virtual MessageBaseType GetId() => _exportType?.id ?? MessageBaseType.MSG_Undefined;

    public virtual void FromInstance(BaseMessage msg)
    {
        _exportType = NetProtoBridge.GetTypeInfo(msg.GetId()) ?? throw new InvalidOperationException($"The game tells nothing of message {(int)msg.GetId()}");
        Dataset fields = _exportType.from(msg);
        try
        {
            Read(fields);
        }
        finally
        {
            NetProtoBridge.Release(fields);
        }
    }

    /// <summary>Fields that the dataset lacks stay as they were.</summary>
    protected abstract void Read(Dataset fields);
}
