using System;
using Engine;

// Events whose listeners are stored with a scene name their argument types by a class of their own.
namespace ZUVovadar
{
    public class EngineEvent_Single : EngineEvent<float>;
    public class EngineEvent_Object_Single : EngineEvent<EngineObject?, float>;
    public class EngineEvent_Boolean : EngineEvent<bool>;
    public class EngineEvent_Object : EngineEvent<EngineObject?>;
    public class EngineEvent_IntPtr : EngineEvent<IntPtr>;
    public class EngineEvent_CullingGroupEvent : EngineEvent<CullingGroupEvent>;
    public class EngineEvent_String : EngineEvent<string>;
    public class EngineEvent_GameObject : EngineEvent<GameObject?>;
    /// <summary>A renderer, what it had, what it has now, and the slot.</summary>
    public class EngineEvent_OnRendererMaterialChanged : EngineEvent<Renderer, Material?, Material?, int>;

    /// <summary>The listener answers in the record that it gets.</summary>
    public class EngineFunc_String : EngineEvent<EngineFuncArgs<string>>;
    /// <inheritdoc cref="EngineFunc_String"/>
    public class EngineFunc_String_String : EngineEvent<EngineFuncArgs<string, string>>;
}

namespace GOActions
{
    public class EngineEvent_String : EngineEvent<string>;
}
