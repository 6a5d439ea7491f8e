namespace Morvek.Services.Authentication;

/// <summary>How far a way to sign in is prepared; it only ever rises.</summary>
public enum ProviderStatus { None = 0, Initializing = 1, Initialized = 2, Error = 3 }
