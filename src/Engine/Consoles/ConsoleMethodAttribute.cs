using System;

namespace Engine;

/// <summary>Makes a static method a command of the console.</summary>
[AttributeUsage(AttributeTargets.Method, AllowMultiple = true)]
public sealed class ConsoleMethodAttribute(string command, string description = "") : Attribute
{
    public string Command { get; } = command;
    public string Description { get; } = description;

    /// <summary>The method gets everything behind the command as one text, with its blanks and quotes.</summary>
    public bool TakesLine { get; set; }
}
