/*
 * Reflects over the loaded assemblies: callers read Modules, which asks for the current ones at
 * each read, and pass each to Find, which yields a method once per matching attribute, private
 * ones included.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;

namespace Engine;

/// <summary>Finds static methods by their attribute, in the engine and in the modules that use it.</summary>
static class MarkedMethods
{
    /// <summary>
    /// The engine's own assembly is compared directly, since it is not among its own references.
    /// </summary>
    internal static IEnumerable<Assembly> Modules =>
        AppDomain.CurrentDomain.GetAssemblies().Where(static module => !module.IsDynamic && (module == typeof(MarkedMethods).Assembly || UsesEngine(module)));

    internal static IEnumerable<(MethodInfo Method, T Mark)> Find<T>(Assembly module) where T : Attribute =>
        from type in module.GetTypes()
        from method in type.GetMethods(BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.DeclaredOnly)
        from mark in method.GetCustomAttributes<T>()
        select (method, mark);

    static bool UsesEngine(Assembly module) => module.GetReferencedAssemblies().Any(static name => name.Name == typeof(MarkedMethods).Assembly.GetName().Name);
}
