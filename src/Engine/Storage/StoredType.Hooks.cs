using System;
using System.Reflection;
using System.Runtime.CompilerServices;

namespace Engine;

sealed unsafe partial class StoredType
{
    const string BeforeSaveHook = "OnBeforeSerialize", AfterLoadHook = "OnAfterDeserialize";

    readonly nint _beforeSave, _afterLoad;

    internal bool HasHooks => _beforeSave != 0 || _afterLoad != 0;

    /// <summary>To be called before the fields are read, also for a copy.</summary>
    internal void BeforeSave(object target) => Call(_beforeSave, target, BeforeSaveHook);

    /// <summary>To be called once the fields have been written, also by a copy.</summary>
    internal void AfterLoad(object target) => Call(_afterLoad, target, AfterLoadHook);

    static void Call(nint hook, object target, string name)
    {
        if (hook == 0) return;
        try
        {
            ((delegate*<object, void>)hook)(target);
        }
        catch (Exception failure)
        {
            if (target is Component component) Failures.Report(failure, component, name);
            else Debug.LogException(new InvalidOperationException($"{target.GetType().FullName}.{name} failed: {failure.Message}", failure));
        }
    }

    static nint FindHook(Type type, string name)
    {
        if (type.IsValueType) return 0;
        for (Type? level = type; level != null; level = level.BaseType)
        {
            foreach (MethodInfo method in level.GetMethods(Declared))
            {
                // An interface that is implemented explicitly puts its own name in front.
                bool named = method.Name == name || method.Name.EndsWith($".{name}", StringComparison.Ordinal);
                if (named && !method.IsAbstract && method.GetParameters().Length == 0 && method.ReturnType == typeof(void))
                    return method.MethodHandle.GetFunctionPointer();
            }
        }
        return 0;
    }
}
