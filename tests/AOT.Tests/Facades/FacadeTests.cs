/*
 * Calls the facades of the assembly that holds Facade through reflection, with blank arguments,
 * and gathers those operations that throw or return null against their annotation. A second test
 * binds one facade to an unusable implementation by name and checks the logged error. For that,
 * the constructor hooks a type lookup that knows Deriving, and Dispose takes it off again because
 * the hook is static.
 */
using System;
using System.Collections.Generic;
using System.Reflection;
using Engine;
using Morvek.Base;
using Plugins.AOT;

namespace Morvek.Tests.Facades;

public sealed class FacadeTests : IDisposable
{
    public FacadeTests()
    {
        TestHost.Get();
        Utils.findTypeInAssemblyHook += Find;
    }

    public void Dispose() => Utils.findTypeInAssemblyHook -= Find;

    /// <summary>
    /// For other names the default is (false, null), so the lookup claims no find and "Missing"
    /// stays unknown.
    /// </summary>
    static (bool, Type?) Find(string name, Assembly? module) => name == nameof(Deriving) ? (true, typeof(Deriving)) : default;

    /// <summary>It has the facade's own method, which would ask it again.</summary>
    sealed class Deriving : VibrationAPI;

    [Fact]
    public void Without_what_lies_above_every_operation_of_a_facade_still_answers()
    {
        // Property accessors are methods to reflection, so getters and setters get called as well.
        const BindingFlags Static = BindingFlags.Static | BindingFlags.Public | BindingFlags.DeclaredOnly;
        var nullability = new NullabilityInfoContext();
        var faults = new List<string>();
        foreach (Type facade in typeof(Facade).Assembly.GetTypes())
        {
            // A type counts as a facade if it declares a public static field whose name starts
            // with API_.
            if (facade.IsGenericType || !Array.Exists(facade.GetFields(Static), static field => field.Name.StartsWith("API_"))) continue;
            foreach (MethodInfo operation in facade.GetMethods(Static))
            {
                ParameterInfo[] parameters = operation.GetParameters();
                // Reflection can't invoke a method with open type parameters, nor box a ref struct
                // such as a span.
                if (operation.IsGenericMethod || Array.Exists(parameters, static parameter => parameter.ParameterType.IsByRefLike)) continue;
                try
                {
                    object? answer = operation.Invoke(null, Array.ConvertAll(parameters, Nothing));
                    if (answer == null && operation.ReturnType != typeof(void)
                        && nullability.Create(operation.ReturnParameter).ReadState == NullabilityState.NotNull)
                        faults.Add($"{facade}.{operation.Name} answers null");
                }
                catch (TargetInvocationException failure)
                {
                    // Invoke wraps what the operation threw, so the inner exception is the one
                    // worth reading.
                    faults.Add($"{facade}.{operation.Name}: {failure.InnerException}");
                }
            }
        }
        Assert.Empty(faults);
    }

    /// <summary>
    /// Makes the blankest argument that fits: "" for a string, zeroed values for structs, a real
    /// GameObject, and null for other classes. A ref or out int is unwrapped to int first and gets
    /// 0.
    /// </summary>
    static object? Nothing(ParameterInfo parameter)
    {
        Type type = parameter.ParameterType.IsByRef ? parameter.ParameterType.GetElementType()! : parameter.ParameterType;
        if (type == typeof(GameObject)) return new GameObject("Nothing");
        return type == typeof(string) ? "" : type.IsValueType ? Activator.CreateInstance(type) : null;
    }

    [Theory]
    [InlineData(nameof(Deriving), "there is no ExportAPIs in")]
    [InlineData("Missing", "there is no class")]
    public void A_facade_without_an_implementation_names_both(string implementation, string reason)
    {
        using var notes = new LogNotes();
        Facade.Bind(typeof(VibrationAPI), implementation, UtilsExtensions.AssemblyID.Plugins_AOT);
        Assert.Equal([$"Plugins.AOT.VibrationAPI does nothing: {reason} {implementation}"], notes.TakeErrors());
    }
}
