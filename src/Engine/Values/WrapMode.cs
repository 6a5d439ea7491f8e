namespace Engine;

/// <summary>How a curve or clip goes on outside its keys. Default, Once and ClampForever hold the end value of a curve.</summary>
public enum WrapMode { Default = 0, Once = 1, Loop = 2, PingPong = 4, ClampForever = 8 }
