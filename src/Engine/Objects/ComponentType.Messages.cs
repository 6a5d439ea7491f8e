using System;
using System.Collections.Concurrent;
using System.Reflection;

namespace Engine;

sealed unsafe partial class ComponentType
{
    readonly ConcurrentDictionary<string, Message?> _messages = new();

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
        readonly Type? _parameter;
        /// <summary>0 for a method with a result.</summary>
        readonly nint _plain;

        internal readonly MethodInfo Method;

        /// <summary>Null when it takes nothing.</summary>
        internal Type? Parameter => _parameter;

        internal Message(MethodInfo method)
        {
            Method = method;
            _parameter = method.GetParameters() is [var only] ? only.ParameterType : null;
            if (method.ReturnType == typeof(void)) _plain = method.MethodHandle.GetFunctionPointer();
        }

        /// <summary>Hands the argument over when the method takes one; a method that takes another kind is not called.</summary>
        internal object? Call(Component target, object? argument)
        {
            if (_plain != 0 && _parameter == null)
            {
                ((delegate*<Component, void>)_plain)(target);
                return null;
            }
            if (_parameter != null && argument != null && !_parameter.IsInstanceOfType(argument)) return null;
            return Method.Invoke(target, BindingFlags.DoNotWrapExceptions, null, _parameter == null ? null : [argument], null);
        }

        /// <summary>Without boxing, for a method that takes exactly a <typeparamref name="T"/>.</summary>
        internal void Call<T>(Component target, T argument)
        {
            if (_plain != 0) ((delegate*<Component, T, void>)_plain)(target, argument);
            else Call(target, (object?)argument);
        }
    }
}
