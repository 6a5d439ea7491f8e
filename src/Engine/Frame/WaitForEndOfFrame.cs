namespace Engine;

/// <summary>Yielded by a routine that goes on after the cameras have drawn; one object serves any number of routines.</summary>
public sealed class WaitForEndOfFrame;
