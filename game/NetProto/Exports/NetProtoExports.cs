/*
 * Hands the network client delegates for looking up, creating and filling messages, so that it
 * needs no reference to these types. Both tables are built once from MessageForms.All; ExportAPIs
 * puts the delegates into the dataset under fixed names, which the reader has to use unchanged.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;
using NetProto;

namespace Network.Messages.PlumeGame.Exports;

/// <summary>What the network client, which lies below this module, learns of the game's messages.</summary>
public static class NetProtoExports
{
    const string Prefix = "MSG_";

    static readonly Dictionary<string, ExportType> s_byName = MessageForms.All.ToDictionary(static form => form.Name, Describe);
    /// <summary>
    /// Built from the values of s_byName, so it has to stay below it: static fields are initialised
    /// in the order of the text.
    /// </summary>
    static readonly Dictionary<MessageBaseType, ExportType> s_byId = s_byName.Values.ToDictionary(static type => type.id);

    public static void ExportAPIs(Dataset exports)
    {
        exports.Set<Func<MessageBaseType, string?>>("API_MessageType_ToString", static id => s_byId.TryGetValue(id, out ExportType? type) ? type.name : null);
        // "MSG_U2G_Wish" is looked up as "U2G_Wish" and gives 110. A name without the prefix gives
        // the default value, an unknown one with it MSG_Undefined.
        exports.Set<Func<string, MessageBaseType>>("API_MessageType_FromString", static name =>
            name.StartsWith(Prefix, StringComparison.Ordinal) ? IdOf(name[Prefix.Length..]) : default);
        exports.Set<Func<string, ExportType?>>("API_GetTypeInfo_FromString", s_byName.GetValueOrDefault);
        exports.Set<Func<MessageBaseType, ExportType?>>("API_GetTypeInfo_FromID", s_byId.GetValueOrDefault);
        exports.Set<Action>("API_MessageFactory_Initialize", static () => LuaNetProto.Glue.MessageFactory.ProtocolVersion = Protocol.Version);
        exports.Set<Func<MessageBaseType, FastestBinaryReader, BaseMessage?>>("API_MessageFactory_Create", Read);
        exports.Set<Func<string, MessageBaseType>>("API_MessageFactory_GetID", IdOf);
    }

    static MessageBaseType IdOf(string name) => s_byName.TryGetValue(name, out ExportType? type) ? type.id : MessageBaseType.MSG_Undefined;

    static BaseMessage? Read(MessageBaseType id, FastestBinaryReader reader)
    {
        // For an unknown number nothing is read from the reader, and the caller gets null.
        if (!MessageForms.ById.TryGetValue((ushort)id, out MessageForm? form)) return null;
        var message = new FormMessage(form);
        message.Deserialize(reader);
        return message;
    }

    static ExportType Describe(MessageForm form)
    {
        // One message per form serves each call of the second delegate. The next call replaces its
        // fields and disposes the former ones, so a result has to be used before that.
        var shared = new FormMessage(form);
        return new ExportType(form.Name, (MessageBaseType)form.Id, static message => ((FormMessage)message).Fields.DeepCopy(), fields =>
        {
            // The caller ends its dataset, and those in it.
            shared.Fields = fields.DeepCopy();
            return shared;
        });
    }
}
