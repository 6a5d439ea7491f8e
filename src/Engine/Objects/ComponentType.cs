using System;
using System.Collections;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>What the engine needs to know of a component class, found out once per class.</summary>
sealed unsafe class ComponentType
{
    const BindingFlags Declared = BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly;

    static readonly ConcurrentDictionary<Type, ComponentType> s_known = new();

    readonly nint[] _callbacks = new nint[Callbacks.Count];
    readonly nint _constructor;
    StoredType? _stored;

    internal readonly Type Type;
    internal readonly int Order;
    internal readonly int? QuitOrder;
    internal readonly Type[] Required;

    /// <summary>Start returns the steps of a routine.</summary>
    internal readonly bool StartIsRoutine;
    internal readonly bool HasFrameCallbacks;

    /// <summary>Set while an instance is being added, so that classes that require each other end somewhere.</summary>
    internal bool IsBeingAdded;

    readonly ConcurrentDictionary<string, Message?> _messages = new();

    ComponentType(Type type)
    {
        Type = type;
        Order = ProjectTable.Current.ExecutionOrder(type);
        QuitOrder = type.GetCustomAttribute<QuitOrderAttribute>()?.Order;
        Required = FindRequired(type);
        if (type.GetConstructor(Declared, []) is { } constructor) _constructor = constructor.MethodHandle.GetFunctionPointer();
        StartIsRoutine = FindCallbacks(type);
        HasFrameCallbacks = this[Callback.Start] != 0;
        foreach (Callback phase in LifeCycle.Phases) HasFrameCallbacks |= this[phase] != 0;
    }

    internal StoredType Stored => _stored ??= StoredType.Of(Type);

    /// <summary>The method to call, 0 when the class has none.</summary>
    internal nint this[Callback callback] => _callbacks[(int)callback];

    internal static ComponentType Of(Type type) => s_known.TryGetValue(type, out ComponentType? known) ? known : s_known.GetOrAdd(type, Make);

    static ComponentType Make(Type type)
    {
        if (!type.IsSubclassOf(typeof(Component))) throw new ArgumentException($"{type.FullName} is not a component");
        if (type.IsAbstract || type.ContainsGenericParameters) throw new ArgumentException($"{type.FullName} is abstract and cannot be added to an object");
        return new ComponentType(type);
    }

    /// <summary>The object is set before the constructor runs: field initialisers may already ask for it.</summary>
    internal Component Create(GameObject owner)
    {
        if (_constructor == 0) throw new MissingMethodException($"{Type.FullName} has no constructor without arguments");
        var component = (Component)RuntimeHelpers.GetUninitializedObject(Type);
        component.Attach(owner, this);
        try
        {
            ((delegate*<Component, void>)_constructor)(component);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, component, "constructor");
        }
        return component;
    }

    static Type[] FindRequired(Type type)
    {
        var required = new List<Type>();
        foreach (RequiresAttribute attribute in type.GetCustomAttributes<RequiresAttribute>(true)) required.AddRange(attribute.Types);
        return [.. required];
    }

    bool FindCallbacks(Type type)
    {
        bool startIsRoutine = false;
        for (Type level = type; level != typeof(Component); level = level.BaseType!)
        {
            foreach (MethodInfo method in level.GetMethods(Declared))
            {
                if (!Callbacks.TryFind(method.Name, out Callback callback) || this[callback] != 0 || !CanCall(method, callback)) continue;
                _callbacks[(int)callback] = method.MethodHandle.GetFunctionPointer();
                if (callback == Callback.Start) startIsRoutine = method.ReturnType == typeof(IEnumerator);
            }
        }
        return startIsRoutine;
    }

    static bool CanCall(MethodInfo method, Callback callback)
    {
        if (method.IsAbstract || method.IsGenericMethod || method.ReturnType.IsValueType && method.ReturnType != typeof(void)) return false;
        ReadOnlySpan<Type> expected = Callbacks.Parameters(callback);
        ParameterInfo[] parameters = method.GetParameters();
        if (parameters.Length != expected.Length) return false;
        for (int i = 0; i < parameters.Length; i++)
        {
            if (parameters[i].ParameterType != expected[i]) return false;
        }
        return true;
    }

    /// <summary>The most derived method of that name with at most one parameter; null when there is none.</summary>
    internal Message? FindMessage(string name) => _messages.TryGetValue(name, out Message? known) ? known : _messages.GetOrAdd(name, Search);

    Message? Search(string name)
    {
        for (Type level = Type; level != typeof(EngineObject); level = level.BaseType!)
        {
            foreach (MethodInfo method in level.GetMethods(Declared))
            {
                if (method.Name == name && !method.IsAbstract && !method.IsGenericMethod && method.GetParameters().Length <= 1) return new Message(method);
            }
        }
        return null;
    }

    /// <summary>A method that is called by its name.</summary>
    internal sealed class Message
    {
        readonly MethodInfo _method;

        /// <summary>0 for a method with a result.</summary>
        readonly nint _plain;

        NestedCalls _nested;

        /// <summary>Null when it takes nothing.</summary>
        internal readonly Type? Parameter;

        internal Message(MethodInfo method)
        {
            _method = method;
            Parameter = method.GetParameters() is [var only] ? only.ParameterType : null;
            if (method.ReturnType == typeof(void)) _plain = method.MethodHandle.GetFunctionPointer();
        }

        /// <summary>Hands the argument over when the method takes one; a method that takes another kind is not called.</summary>
        internal object? Call(Component target, object? argument)
        {
            if (Parameter != null && argument != null && !Parameter.IsInstanceOfType(argument) || !_nested.TryBegin(_method.Name, target)) return null;
            try
            {
                if (_plain == 0 || Parameter != null)
                    return _method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, Parameter == null ? null : [argument], null);
                ((delegate*<Component, void>)_plain)(target);
                return null;
            }
            finally
            {
                _nested.End();
            }
        }

        /// <summary>For callers that lead to no circle: without boxing for a method that takes exactly a <typeparamref name="T"/>.</summary>
        internal void Call<T>(Component target, T argument)
        {
            if (_plain != 0 && Parameter == typeof(T)) ((delegate*<Component, T, void>)_plain)(target, argument);
            else Call(target, (object?)argument);
        }
    }
}
