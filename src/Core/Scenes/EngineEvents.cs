using System;
using Engine;

// Events whose listeners are stored with a scene need a class without type arguments.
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
    /// <summary>The arguments are a renderer, its old material, its new material, and the material slot.</summary>
    public class EngineEvent_OnRendererMaterialChanged : EngineEvent<Renderer, Material?, Material?, int>;

    /// <summary>Listeners write their result into the argument.</summary>
    public class EngineFunc_String : EngineEvent<EngineFuncArgs<string>>;
    /// <inheritdoc cref="EngineFunc_String"/>
    public class EngineFunc_String_String : EngineEvent<EngineFuncArgs<string, string>>;
}

namespace GOActions
{
    public class EngineEvent_String : EngineEvent<string>;
}
