namespace Engine;

public partial class Animator : Behaviour;
public partial class Animation : Behaviour;
public partial class AnimationClip : EngineObject;
public partial class AnimatorController : EngineObject;
public partial class AvatarMask : EngineObject;
