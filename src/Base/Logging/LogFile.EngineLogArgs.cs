using System;

namespace Morvek.Base;

partial class LogFile
{
    /// <summary>What a listener of <see cref="LogFile.logHook"/> gets for every entry.</summary>
    public struct EngineLogArgs
    {
        public EngineLogType type;
        /// <summary>The entry's text without its call stack.</summary>
        public string? message;
        public string? stackTrace;
        public Exception? exception;
        public bool uncaught;
        public LogTitle? title;
        /// <summary>0 for entries of the logging API, 2 for messages copied from the engine's console.</summary>
        public int fromEngineCallback;
    }
}
