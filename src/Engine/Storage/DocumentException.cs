using System;

namespace Engine;

/// <summary>A document that nothing can be made of.</summary>
sealed class DocumentException(string message, Exception? cause = null) : Exception(message, cause);
