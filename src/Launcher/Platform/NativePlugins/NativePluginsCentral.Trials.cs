using Engine;
using Morvek.Base;

namespace Morvek.Modules.NativePlugins;

// For developers: calls whose way there and back the terminal shows. They end late, or never in time, as those of a busy phone do.
partial class NativePluginsCentral
{
    const int LongestDelay = 1200, LongestPatience = 3;

    /// <summary>Prints the text once its call is back.</summary>
    public void _AsyncCallPrint(string message) =>
        AsyncCall(message, static call => UDebug.Print(call.contextObject?.ToString() ?? "null"), null, 0, nameof(_AsyncCallPrint), DefaultNativeRequestTimeout);

    /// <param name="module">Has the method; without one a stand-in for the phone's code answers.</param>
    public NativeCallRequest.RequestID _NativeCallSimulate(NativeModuleBase? module, string? methodName, string? echo)
    {
        NativeCallRequest call = CreateRequest();
        call.className = (module?.GetType() ?? GetType()).FullName!;
        call.methodName = string.IsNullOrEmpty(methodName) ? nameof(_FakeRemoteNativeFunction) : methodName;
        call.module = module?.typeName ?? "";
        call.timeoutSec = Random.Range(0, LongestPatience);
        if (module == null && string.IsNullOrEmpty(methodName))
        {
            call.SetArg("name", "unknown");
            call.SetArg("age", 20);
        }
        else call.SetArg("content", string.IsNullOrEmpty(echo) ? "..." : echo);
        call.onFinish = static call => Show(ColorIndex.Green, "[LOCAL] {4}Call {0}.{1}; return = {3}; callinfo = {2}", call, call.rval?.ToJSON()?.ToString() ?? "void");
        call.onTimeout = static call => Show(ColorIndex.Red, "[LOCAL] {4}Call {0}.{1}; callinfo = {2}", call, "");
        call.MakeCallArgsJSON();
        Show(ColorIndex.Cyan, "[LOCAL] Request NativeCall: {0}.{1}, callinfo = {2}", call, "");
        var id = (NativeCallRequest.RequestID)call.id;
        PostRequest(call, Random.Range(0, LongestDelay));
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
