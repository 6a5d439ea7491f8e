namespace Engine;

public partial class RectTransform : Transform;
public partial class Canvas : Behaviour;
public abstract partial class Graphic : Behaviour;
public partial class Image : Graphic;
public partial class RawImage : Graphic;
public partial class Text : Graphic;
public partial class Button : Behaviour;
public partial class Toggle : Behaviour;
public partial class ToggleGroup : Behaviour;
public partial class EventSystem : Behaviour;
public partial class Font : EngineObject;
