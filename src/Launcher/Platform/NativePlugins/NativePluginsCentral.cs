using System;
using System.Collections;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.NativePlugins;

/// <summary>
/// Calls the phone's own code and brings the answers back, both as JSON. On a machine without such code the call is made inside the program, or its
/// first text comes back as an echo. Main thread.
/// </summary>
public sealed class NativePluginsCentral : BehaviourSingleton<NativePluginsCentral>
{
    public const int DefaultNativeRequestTimeout = 600;
    const string Echo = "echo";

    const int LongestDelay = 1200, LongestPatience = 3;

    readonly Dictionary<int, NativeCallRequest> _requestCache = [];
    readonly SortedList<string, NativeModuleBase> _modules = new(StringComparer.Ordinal);
    int _requestIdGen;

    /// <summary>The caller fills it in and posts it.</summary>
    public NativeCallRequest CreateRequest()
    {
        NativeCallRequest request = SimplePool<NativeCallRequest>.sharedInstance.Allocate();
        request.id = ++_requestIdGen;
        request.timeoutSec = DefaultNativeRequestTimeout;
        _requestCache.Add(request.id, request);
        return request;
    }

    public void AsyncCall(
        object? contextObject, Action<NativeCallRequest>? onFinish, Action<NativeCallRequest>? onTimeout, int delayInSecond, string? debugName, int timeout) =>
        Call(null, Echo, contextObject, onFinish, onTimeout, delayInSecond, debugName, timeout);

    public void AsyncCallMethod(
        Type? type, string method, object? contextObject, Action<NativeCallRequest>? onFinish, Action<NativeCallRequest>? onTimeout, int delayInSecond,
        string? debugName, int timeout) =>
        Call(type, method, contextObject, onFinish, onTimeout, delayInSecond, debugName, timeout);

    public void PostRequest(NativeCallRequest request, int delayInSecond)
    {
        request.async = false;
        if (Application.isPlaying) StartRoutine(Deliver(request, delayInSecond));
        request.async = true;
    }

    /// <summary>Cancels the request. Its callbacks are not called, unless the answer comes before the next sweep.</summary>
    public bool Cancel(NativeCallRequest.RequestID id)
    {
        if (!_requestCache.TryGetValue((int)id, out NativeCallRequest? request)) return false;
        request.MarkToCancel();
        return true;
    }

    public bool IsPending(NativeCallRequest.RequestID id) => _requestCache.TryGetValue((int)id, out NativeCallRequest? request) && !request.isCanceled;

    public NativeModuleBase? GetModule(string typeName) => _modules.GetValueOrDefault(typeName);

    /// <summary>Adds a module, unless there is one of its class.</summary>
    public bool AddModule(NativeModuleBase module) => _modules.TryAdd(module.typeName, module);
    public bool RemoveModule(NativeModuleBase module) => ReferenceEquals(GetModule(module.typeName), module) && _modules.Remove(module.typeName);

    /// <summary>For the phone's code: the answer of a call.</summary>
    public static void FinishRequest(string responseJSON)
    {
        if (valid) sharedInstance!.gameObject.SendMessage(nameof(OnRecvNativeCallResponse), responseJSON);
    }

    public void OnRecvNativeCallResponse(string? responseJSON)
    {
        using JsonNode.PoolScope pool = JsonNode.UsePool();
        JsonNode? answer = string.IsNullOrEmpty(responseJSON) ? null : JsonNode.Parse(responseJSON);
        try
        {
            bool isEcho = answer is { IsObject: true } && answer.Get("methodName", "").Equals(Echo, StringComparison.OrdinalIgnoreCase);
            if (!isEcho) ULogFile.Shared.instance.Log("OnRecvNativeCallResponse: {0}", string.IsNullOrEmpty(responseJSON) ? "void" : $"'{responseJSON}'");
            JsonNode? id = answer is { IsObject: true } ? answer[NativeCallRequest.JKey_ID] : null;
            // An answer without an id belongs to no call: the line above is all that it leaves.
            if (string.IsNullOrEmpty(responseJSON) || (id == null && answer is { IsObject: true })) return;
            if (id is { Kind: JsonKind.Number } && _requestCache.Remove((int)id.Integer, out NativeCallRequest? request)) Finish(request, answer!);
            else ULogFile.Shared.instance.LogError("Invalid call: {0}", responseJSON);
        }
        finally
        {
            answer?.Release();
        }
    }

    /// <summary>For the phone's code: a call of its own. Modules get theirs from whoever knows them.</summary>
    public void OnRecvNativeCall(string? rawJSON)
    {
        ULogFile.Shared.instance.Log("OnRecvNativeCall: {0}", string.IsNullOrEmpty(rawJSON) ? "--" : rawJSON);
        if (string.IsNullOrEmpty(rawJSON) || JsonNode.Parse(rawJSON) is not { IsObject: true } call) return;
        NativeCallParams args = NativeCallParams.Read(call);
        GetModule(args.module)?.OnRecvNativeCall(args);
    }

    /// <summary>Answers a call with the text "content" that it was given.</summary>
    public static void echo(string? requestJSON) =>
        Answer(requestJSON, static call => [call["args"] is { IsObject: true } args ? args.Get("content", "") : ""]);

    static void Answer(string? requestJSON, Func<JsonNode, string[]> makeResult)
    {
        if (string.IsNullOrEmpty(requestJSON) || JsonNode.Parse(requestJSON) is not { IsObject: true } call) return;
        JsonNode result = JsonNode.NewArray();
        foreach (string text in makeResult(call)) result.Add(text);
        call.Add(NativeCallRequest.JKey_RVal, result);
        FinishRequest(call.ToString());
    }

    void Start() => InvokeRepeating(nameof(IntervalSweep), 0, 1);

    void Call(
        Type? type, string method, object? contextObject, Action<NativeCallRequest>? onFinish, Action<NativeCallRequest>? onTimeout, int delayInSecond,
        string? debugName, int timeout)
    {
        NativeCallRequest request = CreateRequest();
        (request.methodOwnerType, request.methodName, request.contextObject, request.debugName) = (type, method, contextObject, debugName ?? "");
        (request.onFinish, request.onTimeout, request.timeoutSec) = (onFinish, onTimeout, timeout >= 1 ? timeout : DefaultNativeRequestTimeout);
        request.MakeCallArgsJSON();
        PostRequest(request, delayInSecond);
    }

    IEnumerator Deliver(NativeCallRequest request, int delayInSecond)
    {
        int id = request.id;
        yield return new WaitForEndOfFrame();
        if (delayInSecond >= 1) yield return new WaitForSeconds(delayInSecond);
        // The pooled request may have ended meanwhile, and serve another call.
        if (request.id != id) yield break;
        if (request.methodOwnerType != null && request.methodName.Length > 0)
            Utils.RflxStaticCall(request.methodOwnerType, request.methodName, [request.callArgsJSON]);
        else if (request.className.Length == 0 || request.methodName.Length == 0) echo(request.callArgsJSON);
        else Utils.RflxStaticCall(request.className, request.methodName, [request.callArgsJSON], $"{GetType().Assembly.GetName().Name}|Assembly-Host");
    }

    void Finish(NativeCallRequest request, JsonNode answer)
    {
        if (!request.Read(answer)) ULogFile.Shared.instance.LogError("NativeCallRequest result must be a object or array.");
        if (request.module.Length > 0) GetModule(request.module)?.OnRecvNativeCallResponse(request);
        Utils.PCall(request.onFinish, request);
        SimplePool<NativeCallRequest>.sharedInstance.Free(ref request!);
    }

    /// <summary>Ends requests that have waited too long, once a second. Their callbacks may make new requests.</summary>
    void IntervalSweep()
    {
        if (_requestCache.Count == 0) return;
        using GlobalBuffer<NativeCallRequest> ended = GlobalBuffer<NativeCallRequest>.Get();
        foreach (NativeCallRequest request in _requestCache.Values)
        {
            if (request.isCanceled || request.timeoutSec-- < 1) ended.Add(request);
        }
        foreach (NativeCallRequest request in ended) _requestCache.Remove(request.id);
        foreach (NativeCallRequest request in ended)
        {
            if (!request.isCanceled) TellTimeout(request);
            NativeCallRequest? gone = request;
            SimplePool<NativeCallRequest>.sharedInstance.Free(ref gone);
        }
    }

    static void TellTimeout(NativeCallRequest request)
    {
        request.outdated = true;
        if (request.onTimeout == null) return;
        ULogFile.Shared.instance.Log("NativeRequest Timeout: {0}, id = {1}", request.methodName, request.id);
        Utils.PCall(request.onTimeout, request);
    }

    // For developers: calls whose way there and back the terminal shows. They end late, or never in time, as those of a busy phone do.

    /// <summary>Prints the text once its call is back.</summary>
    public void _AsyncCallPrint(string message) =>
        AsyncCall(
            message, static call => UDebug.Print(call.contextObject?.ToString() ?? "null"), null, 0, nameof(_AsyncCallPrint), DefaultNativeRequestTimeout);

    /// <param name="module">The module with the method; without one a stand-in for the phone's code answers.</param>
    public NativeCallRequest.RequestID _NativeCallSimulate(NativeModuleBase? module, string? methodName, string? echo)
    {
        NativeCallRequest call = CreateRequest();
        call.className = (module?.GetType() ?? GetType()).FullName!;
        call.methodName = string.IsNullOrEmpty(methodName) ? nameof(_FakeRemoteNativeFunction) : methodName;
        call.module = module?.typeName ?? "";
        call.timeoutSec = Engine.Random.Range(0, LongestPatience);
        if (module == null && string.IsNullOrEmpty(methodName))
        {
            call.SetArg("name", "unknown");
            call.SetArg("age", 20);
        }
        else call.SetArg("content", string.IsNullOrEmpty(echo) ? "..." : echo);
        call.onFinish = static call => Show(
            ColorIndex.Green, "[LOCAL] {4}Call {0}.{1}; return = {3}; callinfo = {2}", call, call.rval?.ToJSON()?.ToString() ?? "void");
        call.onTimeout = static call => Show(ColorIndex.Red, "[LOCAL] {4}Call {0}.{1}; callinfo = {2}", call, "");
        call.MakeCallArgsJSON();
        Show(ColorIndex.Cyan, "[LOCAL] Request NativeCall: {0}.{1}, callinfo = {2}", call, "");
        var id = (NativeCallRequest.RequestID)call.id;
        PostRequest(call, Engine.Random.Range(0, LongestDelay));
        return id;
    }

    /// <summary>Stands in for the phone's code.</summary>
    public static void _FakeRemoteNativeFunction(string? requestJSON)
    {
        using (UDebug.ChangeColor(ColorIndex.Yellow)) UDebug.Print("[REMOTE] {0}", requestJSON);
        Answer(requestJSON, static _ => ["我是返回值1", "我是返回值2"]);
    }

    static void Show(ColorIndex color, string format, NativeCallRequest call, string result)
    {
        using (UDebug.ChangeColor(color)) UDebug.Print(format, call.className, call.methodName, call.callArgsJSON, result, call.async ? "Async" : "");
    }
}
