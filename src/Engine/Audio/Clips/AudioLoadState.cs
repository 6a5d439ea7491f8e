/*
 * Tells how far unpacking a clip has come; LoadData can start from Unloaded or Failed.
 */
namespace Engine;

public enum AudioLoadState { Unloaded = 0, Loading = 1, Loaded = 2, Failed = 3 }
