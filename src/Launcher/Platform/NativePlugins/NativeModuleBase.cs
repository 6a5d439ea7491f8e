using Engine;
using Morvek.Base;

namespace Morvek.Modules.NativePlugins;

/// <summary>What the phone's code asks of the game.</summary>
public struct NativeCallParams
{
    public const string JKey_ErrorCode = "errorCode", JKey_Module = "module", JKey_CallType = "callType", JKey_Context = "context",
        JKey_JSONValue = "jsonValue", JKey_StringValue = "stringValue";

    public int errorCode, context;
    public string module, type, text;
    public JsonNode? json;

    internal static NativeCallParams Read(JsonNode call) => new()
    {
        errorCode = call.Get(JKey_ErrorCode, 0), module = call.Get(JKey_Module, ""), context = call.Get(JKey_Context, 0), type = call.Get(JKey_CallType, ""),
        json = call[JKey_JSONValue], text = call.Get(JKey_StringValue, ""),
    };
}

public interface IModule
{
    string typeName { get; }
    void OnRecvNativeCallResponse(NativeCallRequest req);
}

/// <summary>The game's side of one native plug-in: it hears the answers of its calls while its object lies below the central's.</summary>
public class NativeModuleBase : Behaviour, IModule
{
    string _typeName = "";
    NativePluginsCentral? _owner;

    public virtual string typeName => _typeName;

    public virtual void OnRecvNativeCallResponse(NativeCallRequest req) => Utils.PCall(OnNativeCallResponse, req);
    public void OnRecvNativeCall(NativeCallParams args) => Utils.PCall(OnNativeCall, args);

    protected virtual void OnCreate() { }
    protected virtual void OnNativeCallResponse(NativeCallRequest req) { }
    protected virtual void OnNativeCall(NativeCallParams args) { }

    void Awake()
    {
        _typeName = GetType().FullName!;
        Utils.PCall(OnCreate);
        // An object that lies there already will not hear of a new parent.
        OnParentChanged();
    }

    void OnParentChanged()
    {
        if (_typeName.Length == 0) return;
        _owner?.RemoveModule(this);
        _owner = transform.parent != null ? transform.parent.GetComponentInParent<NativePluginsCentral>() : null;
        if (_owner != null && !_owner.AddModule(this)) _owner = null;
    }

    void OnDestroy() => _owner?.RemoveModule(this);
}
