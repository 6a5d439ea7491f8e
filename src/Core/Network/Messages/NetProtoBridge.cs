using System;
using Morvek.Base;
using Network.Messages.PlumeGame.Bridge;

namespace Network;

/// <summary>
/// The messages of the game, which lie in a module above this one. Bound at the first use, and once more when the game's code is loaded, if that use came
/// earlier.
/// </summary>
public static class NetProtoBridge
{
    internal static Func<MessageBaseType, string?>? API_MessageType_ToString;
    internal static Func<string, MessageBaseType>? API_MessageType_FromString;
    internal static Func<string, ExportType?>? API_GetTypeInfo_FromString;
    internal static Func<MessageBaseType, ExportType?>? API_GetTypeInfo_FromID;
    internal static Action? API_MessageFactory_Initialize;
    internal static Func<MessageBaseType, FastestBinaryReader, BaseMessage?>? API_MessageFactory_Create;
    internal static Func<string, MessageBaseType>? API_MessageFactory_GetID;

    static NetProtoBridge() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        using Dataset exports = Dataset.FromPool(Dataset.Type.HashTable);
        Utils.ext.RflxStaticCall("Network.Messages.PlumeGame.Exports.NetProtoExports", nameof(ExportAPIs), exports, UtilsExtensions.AssemblyID.NetProto);
        Take(exports, nameof(API_MessageType_ToString), ref API_MessageType_ToString);
        Take(exports, nameof(API_MessageType_FromString), ref API_MessageType_FromString);
        Take(exports, nameof(API_GetTypeInfo_FromString), ref API_GetTypeInfo_FromString);
        Take(exports, nameof(API_GetTypeInfo_FromID), ref API_GetTypeInfo_FromID);
        Take(exports, nameof(API_MessageFactory_Initialize), ref API_MessageFactory_Initialize);
        Take(exports, nameof(API_MessageFactory_Create), ref API_MessageFactory_Create);
        Take(exports, nameof(API_MessageFactory_GetID), ref API_MessageFactory_GetID);
    }

    public static string? MSG_IDToName(MessageBaseType id) => API_MessageType_ToString?.Invoke(id);
    /// <param name="name">"MSG_" and the message's name.</param>
    public static MessageBaseType MSG_NameToID(string name) => API_MessageType_FromString?.Invoke(name) ?? MessageBaseType.MSG_Undefined;
    public static ExportType? GetTypeInfo(string typeName) => API_GetTypeInfo_FromString?.Invoke(typeName);
    public static ExportType? GetTypeInfo(MessageBaseType id) => API_GetTypeInfo_FromID?.Invoke(id);
    public static void MessageFactory_Initialize() => API_MessageFactory_Initialize?.Invoke();
    public static BaseMessage? MessageFactory_Create(MessageBaseType id, FastestBinaryReader reader) => API_MessageFactory_Create?.Invoke(id, reader);
    /// <param name="typeName">Of the message's class, without its namespace.</param>
    public static MessageBaseType MessageFactory_GetID(string typeName) => API_MessageFactory_GetID?.Invoke(typeName) ?? MessageBaseType.MSG_Undefined;

    // Records that lie in messages come from the game and go to it as datasets of their own.

    /// <param name="info">The record.</param>
    /// <param name="dataset">Taken from the pool when there is none.</param>
    public static Dataset ToDataset(LoginBaseInfo info, Dataset? dataset = null)
    {
        dataset ??= Dataset.FromPool(Dataset.Type.Default);
        dataset.Set(nameof(info.m_accountType), info.m_accountType);
        dataset.Set(nameof(info.m_appVersion), info.m_appVersion);
        dataset.Set(nameof(info.m_deviceId), info.m_deviceId);
        dataset.Set(nameof(info.m_uid), info.m_uid);
        return dataset;
    }

    public static Dataset ToDataset(GuideInfo info, Dataset? dataset = null)
    {
        dataset ??= Dataset.FromPool(Dataset.Type.Default);
        dataset.Set(nameof(info.m_group), info.m_group);
        dataset.Set(nameof(info.m_process), info.m_process);
        return dataset;
    }

    /// <summary>Fields that the dataset lacks stay as they were.</summary>
    public static LoginBaseInfo FromDataset(Dataset dataset, ref LoginBaseInfo? info)
    {
        info ??= new LoginBaseInfo();
        dataset.Get(nameof(info.m_accountType), ref info.m_accountType);
        dataset.Get(nameof(info.m_appVersion), ref info.m_appVersion!);
        dataset.Get(nameof(info.m_deviceId), ref info.m_deviceId!);
        dataset.Get(nameof(info.m_uid), ref info.m_uid!);
        return info;
    }

    public static GuideInfo FromDataset(Dataset dataset, ref GuideInfo? info)
    {
        info ??= new GuideInfo();
        dataset.Get(nameof(info.m_group), ref info.m_group);
        dataset.Get(nameof(info.m_process), ref info.m_process);
        return info;
    }

    /// <summary>Gives a dataset back to the pool, and those in it: by itself it would only empty them.</summary>
    internal static void Release(Dataset dataset)
    {
        for (int i = 0; i < dataset.GetArrayCount(); i++) ReleaseInner(dataset.GetValue(i));
        foreach (string key in dataset.GetTableKeys() ?? []) ReleaseInner(dataset.GetValue(key));
        dataset.Dispose();
    }

    static void ReleaseInner(Dataset.Value? value)
    {
        if (value?.MoveoutDataset() is { } inner) Release(inner);
    }

    static void Take<T>(Dataset exports, string name, ref T? slot) where T : Delegate => UDebug.Ensure(exports.Get(name, ref slot), name, nameof(ExportAPIs));
}
