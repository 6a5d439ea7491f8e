namespace Engine;

public partial class AudioSource : Behaviour;
public partial class AudioListener : Behaviour;
public partial class AudioClip : EngineObject;
public partial class AudioMixer : EngineObject;
public partial class AudioMixerGroup : EngineObject;
