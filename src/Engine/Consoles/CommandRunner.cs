using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;
using System.Reflection;

namespace Engine;

/// <summary>Finds the commands of all loaded modules and runs lines. What goes wrong comes back as text.</summary>
public static class CommandRunner
{
    static readonly SortedDictionary<string, (MethodInfo Method, ConsoleMethodAttribute About)> s_commands = new(StringComparer.OrdinalIgnoreCase);
    static readonly HashSet<Assembly> s_searched = [];

    public static IEnumerable<(string Name, string Description)> All
    {
        get
        {
            Search();
            return s_commands.Select(static command => (command.Key, command.Value.About.Description));
        }
    }

    /// <summary>Set by who opens a console for somebody at the device. Until then no line is run, whoever else has found a way to give one.</summary>
    public static bool isAllowed { get; set; }

    /// <summary>A command with its arguments between blanks; an argument with blanks stands in quotes.</summary>
    public static string Run(string line)
    {
        if (!isAllowed) return "Commands are run only where a console has been switched on";
        List<string> words = Split(line);
        if (words.Count == 0) return "";
        Search();
        if (!s_commands.TryGetValue(words[0], out var command)) return $"There is no command '{words[0]}'";
        if (command.About.TakesLine) return Call(words[0], command.Method, line.TrimStart()[words[0].Length..].Trim());
        ParameterInfo[] parameters = command.Method.GetParameters();
        if (words.Count - 1 != parameters.Length)
            return $"'{words[0]}' takes {string.Join(", ", parameters.Select(static p => $"{p.Name} ({p.ParameterType.Name})"))}";
        var arguments = new object[parameters.Length];
        for (int i = 0; i < arguments.Length; i++)
        {
            if (Parse(words[i + 1], parameters[i].ParameterType) is not { } value)
                return $"'{words[i + 1]}' is no {parameters[i].ParameterType.Name} for {parameters[i].Name}";
            arguments[i] = value;
        }
        return Call(words[0], command.Method, arguments);
    }

    static string Call(string name, MethodInfo method, params object[] arguments)
    {
        try
        {
            return method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, arguments, null)?.ToString() ?? "";
        }
        catch (Exception failure)
        {
            // What a command calls by name wraps its failure.
            while (failure is TargetInvocationException { InnerException: { } cause }) failure = cause;
            return $"{name} failed: {failure.Message}";
        }
    }

    static object? Parse(string word, Type type)
    {
        if (type == typeof(string)) return word;
        if (type == typeof(bool)) return word.ToLowerInvariant() switch { "1" or "on" or "true" => true, "0" or "off" or "false" => false, _ => null };
        if (type == typeof(int)) return int.TryParse(word, CultureInfo.InvariantCulture, out int whole) ? whole : null;
        if (type == typeof(float)) return float.TryParse(word, CultureInfo.InvariantCulture, out float number) ? number : null;
        return null;
    }

    /// <summary>Looks for commands in the modules that were loaded since the last search.</summary>
    static void Search()
    {
        foreach (Assembly module in MarkedMethods.Modules)
        {
            if (!s_searched.Add(module)) continue;
            foreach (var (method, command) in MarkedMethods.Find<ConsoleMethodAttribute>(module)) s_commands[command.Command] = (method, command);
        }
    }

    static List<string> Split(string line)
    {
        var words = new List<string>();
        string[] parts = line.Split('"');
        for (int i = 0; i < parts.Length; i++)
        {
            if (i % 2 == 1) words.Add(parts[i]);
            else words.AddRange(parts[i].Split(' ', StringSplitOptions.RemoveEmptyEntries));
        }
        return words;
    }
}
