using System;

namespace Engine;

/// <summary>Says why a bundle or an asset in it cannot be read. It never leaves the engine's calls: they log it and give null.</summary>
sealed class BundleException(string reason) : Exception(reason);
