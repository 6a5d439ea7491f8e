using System;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.NativePlugins;

/// <summary>One call into the phone's own code, with what it was given and what came back. Pooled: not to be kept beyond its callbacks.</summary>
public sealed class NativeCallRequest
{
    public enum RequestID { Zero = 0 }

    public struct RValRaw
    {
        public static readonly RValRaw Empty = new() { callType = "", stringValue = "" };

        public int errorCode;
        public string callType, stringValue;
        public JsonNode? jsonValue;
    }

    public const string JKey_ID = "id", JKey_Done = "done", JKey_ErrorCode = "errorCode", JKey_CallType = "callType", JKey_JSONValue = "jsonValue",
        JKey_StringValue = "stringValue";
    public const string JKey_RVal = "rval", RKey_Return = "return", RKey_Succeeded = "succeeded";

    static NativeCallRequest()
    {
        SimplePool<NativeCallRequest>.CreateInstance = static () => new NativeCallRequest();
        SimplePool<NativeCallRequest>.DtorFunc = static request => request.Reset();
    }

    public int id;
    /// <summary>Holds the method in place of <see cref="className"/>.</summary>
    public Type? methodOwnerType;
    /// <summary>The module that gets the answer besides the callbacks.</summary>
    public string module = "";
    public string className = "", methodName = "", debugName = "";
    /// <summary>Free for the caller.</summary>
    public object? contextObject;
    public int context, timeoutSec;
    public bool done;
    /// <summary>False when the answer came back while the call was made.</summary>
    public bool async;
    public string callArgsJSON = "";
    public Dataset? args, rval;
    public RValRaw rvalRaw = RValRaw.Empty;
    public Action<NativeCallRequest>? onFinish, onTimeout;
    public bool canceled, outdated;

    public bool isCanceled => canceled;
    public bool isOutdated => outdated;
    public int argCount => CountOf(args);
    public int rvalCount => CountOf(rval);
    public bool hasArgs => argCount > 0;
    public bool hasRval => rvalCount > 0;

    public void MarkToCancel() => canceled = true;

    /// <summary>Gives the new count; -1 when the arguments have names.</summary>
    public int PushArg<T>(T value)
    {
        args ??= Dataset.FromPool(Dataset.Type.Array);
        if (args.type != Dataset.Type.Array) return -1;
        args.Add(value);
        return args.GetArrayCount();
    }

    /// <summary>False when the name was there, or when the arguments have none.</summary>
    public bool SetArg<T>(string name, T value)
    {
        args ??= Dataset.FromPool(Dataset.Type.HashTable);
        if (args.type != Dataset.Type.HashTable) return false;
        int before = args.GetTableCount();
        args.Set(name, value);
        return args.GetTableCount() > before;
    }

    public T? GetArg<T>(T? defaultVal) => TryGetArg(0, out T? value) ? value : defaultVal;
    public bool TryGetArg<T>(int index, out T? value) => TryGetValue(args, out value, index, null);

    /// <summary>An answer without names gives its first value.</summary>
    public bool TryGetRVal<T>(string name, out T? value) => TryGetValue(rval, out value, 0, name);

    /// <summary>To be called when the request is filled in, before it is posted.</summary>
    public void MakeCallArgsJSON()
    {
        using JsonNode.PoolScope pool = JsonNode.UsePool();
        JsonNode json = JsonNode.NewObject();
        json.Add(JKey_ID, id);
        if (methodName.Length > 0) json.Add("debugName", debugName);
        json.Add("className", className);
        if (methodOwnerType != null) json.Add("methodOwnerType", methodOwnerType.FullName);
        json.Add("methodName", methodName);
        json.Add("context", context);
        json.Add("timeoutSec", timeoutSec);
        if (hasArgs) json.Add("args", args!.ToJSON());
        callArgsJSON = json.ToString();
        json.Release();
    }

    /// <summary>Takes over what came back. False when the result is neither an object nor an array.</summary>
    internal bool Read(JsonNode answer)
    {
        done = answer[JKey_Done] switch
        {
            { Kind: JsonKind.Bool } flag => flag.Bool,
            { Kind: JsonKind.Number } number => number.Integer == 1,
            _ => true,
        };
        rvalRaw = new RValRaw
        {
            errorCode = answer.Get(JKey_ErrorCode, 0), callType = answer.Get(JKey_CallType, ""), stringValue = answer.Get(JKey_StringValue, ""),
            // A copy, as the answer itself goes back to its pool.
            jsonValue = answer[JKey_JSONValue] is { } value ? JsonNode.Parse(value.ToString()) : null,
        };
        if (answer[JKey_RVal] is not { Kind: not JsonKind.Null } result) return true;
        if (!result.IsObject && !result.IsArray) return false;
        rval?.Dispose();
        rval = Dataset.JSONToValue(result)?.Get<Dataset>();
        return true;
    }

    static int CountOf(Dataset? values) => values == null ? 0 : values.GetArrayCount() + values.GetTableCount();

    static bool TryGetValue<T>(Dataset? values, out T? value, int index, string? name)
    {
        value = default;
        if (values == null) return false;
        if ((uint)index < (uint)values.GetArrayCount()) return values.TryGetValue(index, out value);
        return !string.IsNullOrEmpty(name) && values.TryGetValue(name, out value);
    }

    void Reset()
    {
        args?.Dispose();
        rval?.Dispose();
        (id, context, timeoutSec, args, rval, methodOwnerType, contextObject, onFinish, onTimeout) = (0, 0, 0, null, null, null, null, null, null);
        module = className = methodName = debugName = callArgsJSON = "";
        done = async = canceled = outdated = false;
        rvalRaw = RValRaw.Empty;
    }
}
