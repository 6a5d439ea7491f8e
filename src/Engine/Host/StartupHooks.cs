using System;
using System.Collections.Generic;
using System.Linq;
using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;

namespace Engine;

/// <summary>Finds and runs the methods marked with <see cref="StartupHookAttribute"/>.</summary>
sealed class StartupHooks
{
    readonly (StartupHookAttribute Mark, MethodInfo Method)[] _hooks;

    internal StartupHooks(IEnumerable<Assembly> modules) =>
        _hooks = [.. modules.SelectMany(Find).OrderBy(hook => hook.Mark.Order)];

    internal void Run(StartupPhase phase)
    {
        foreach (var (mark, method) in _hooks)
        {
            if (mark.Phase != phase) continue;
            if (Delegate.CreateDelegate(typeof(Action), method, throwOnBindFailure: false) is Action hook) Guard.Run(hook);
            else Debug.LogError($"The start-up hook {method.DeclaringType}.{method.Name} is left out: it is no static method without parameters and result.");
        }
    }

    /// <summary>Reads the module's table of attributes: to ask every method of every type would slow the start.</summary>
    static unsafe IEnumerable<(StartupHookAttribute Mark, MethodInfo Method)> Find(Assembly module)
    {
        var hooks = new List<(StartupHookAttribute, MethodInfo)>();
        if (!module.TryGetRawMetadata(out byte* blob, out int length)) return hooks;
        var reader = new MetadataReader(blob, length);
        foreach (var handle in reader.CustomAttributes)
        {
            var attribute = reader.GetCustomAttribute(handle);
            if (attribute.Parent.Kind != HandleKind.MethodDefinition || !IsHook(reader, attribute)) continue;
            var method = (MethodInfo)module.ManifestModule.ResolveMethod(MetadataTokens.GetToken(attribute.Parent))!;
            hooks.Add((method.GetCustomAttribute<StartupHookAttribute>()!, method));
        }
        return hooks;
    }

    static bool IsHook(MetadataReader reader, CustomAttribute attribute)
    {
        if (attribute.Constructor.Kind == HandleKind.MethodDefinition)
        {
            var own = reader.GetTypeDefinition(reader.GetMethodDefinition((MethodDefinitionHandle)attribute.Constructor).GetDeclaringType());
            return reader.StringComparer.Equals(own.Name, nameof(StartupHookAttribute));
        }
        var parent = reader.GetMemberReference((MemberReferenceHandle)attribute.Constructor).Parent;
        return parent.Kind == HandleKind.TypeReference
            && reader.StringComparer.Equals(reader.GetTypeReference((TypeReferenceHandle)parent).Name, nameof(StartupHookAttribute));
    }
}
