using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Network;

/// <summary>
/// Handlers of received messages that come and go together. When an object is lost without being disposed, its finalizer has them removed later.
/// </summary>
public sealed class NetMessageReg : IDisposable
{
    List<(MessageBaseType id, NetMessageHandler handler)>? _handles;

    /// <summary>Without an id or a handler, nothing is registered.</summary>
    public NetMessageReg(MessageBaseType id, NetMessageHandler? handler)
    {
        if (id != MessageBaseType.MSG_Undefined && handler != null) Register([(id, handler)]);
        else GC.SuppressFinalize(this);
    }

    public NetMessageReg(params (MessageBaseType, NetMessageHandler)[]? pairs) => Register(pairs ?? []);

    ~NetMessageReg()
    {
        List<(MessageBaseType, NetMessageHandler)>? handles = _handles;
        if (handles != null && MainDispatcher.Exists) MainDispatcher.Queue(() => Unregister(handles));
    }

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        List<(MessageBaseType, NetMessageHandler)>? handles = _handles;
        _handles = null;
        if (handles != null) Unregister(handles);
    }

    public static void Destroy(ref NetMessageReg? reg)
    {
        reg?.Dispose();
        reg = null;
    }

    /// <summary>Leaves the handlers on the client for good.</summary>
    public static void Dismiss(ref NetMessageReg? reg, string? tips = null)
    {
        if (reg != null) reg._handles = null;
        reg?.Dispose();
        reg = null;
    }

    /// <typeparam name="T">A class of the game's messages.</typeparam>
    public static (MessageBaseType, NetMessageHandler) Bind<T>(Action<T?> action, float intervalTimeCheckSec = 0) where T : BaseMessage =>
        (IdOf<T>(), msg => action(msg as T));

    /// <summary>The action gets a new proxy for each message.</summary>
    public static (MessageBaseType, NetMessageHandler) BindProxy<T>(Action<T> action, float intervalTimeCheckSec = 0) where T : BaseMessageProxy, new() =>
        (IdOf<T>(), msg =>
        {
            var proxy = new T();
            proxy.FromInstance(msg);
            action(proxy);
        });

    /// <summary>A handler that does nothing, for messages that would otherwise block the queue.</summary>
    public static (MessageBaseType, NetMessageHandler) BindDummy<T>() => (IdOf<T>(), static _ => { });

    /// <summary>For a function that takes one class of messages; it gives no handler for any other.</summary>
    public static (MessageBaseType, NetMessageHandler?) Create(Delegate func)
    {
        Type? type = func.Method.GetParameters() is [{ ParameterType: var taken }] && taken.IsAssignableTo(typeof(BaseMessage)) ? taken : null;
        MessageBaseType id = type != null ? NetProtoBridge.MessageFactory_GetID(type.Name) : MessageBaseType.MSG_Undefined;
        if (id == MessageBaseType.MSG_Undefined) ULogFile.Shared.instance.LogError("NetMessage no define: {0}", type?.FullName ?? "");
        return (id, type == null ? null : msg => func.DynamicInvoke(type.IsInstanceOfType(msg) ? msg : null));
    }

    static MessageBaseType IdOf<T>() => NetProtoBridge.MessageFactory_GetID(typeof(T).Name);

    void Register((MessageBaseType id, NetMessageHandler handler)[] pairs)
    {
        _handles = [.. pairs];
        foreach ((MessageBaseType id, NetMessageHandler handler) in pairs) Networker.sharedInstance!.Register(id, handler);
    }

    static void Unregister(List<(MessageBaseType id, NetMessageHandler handler)> handles)
    {
        if (!Networker.valid) return;
        foreach ((MessageBaseType id, NetMessageHandler handler) in handles) Networker.sharedInstance!.UnRegister(id, handler);
    }
}
