namespace Engine;

/// <summary>Baked is a part that is already JSON text; it is printed as it stands.</summary>
public enum JsonKind { Null, String, Number, Object, Array, Bool, Baked }
