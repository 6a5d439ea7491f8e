namespace Engine;

public partial class TextAsset : EngineObject;
