/*
 * Marks fields of the impulse classes for the editor. The attributes hold no logic, and only the
 * last carries a value, which its user sets in the constructor.
 */
using System;

namespace Morvek.Modules.MotionImpulse;

// How the editor shows fields.

[AttributeUsage(AttributeTargets.Field)]
public sealed class MotionImpulseDefinitionPropertyAttribute : Attribute;

[AttributeUsage(AttributeTargets.Field)]
public sealed class MotionImpulseEnvelopePropertyAttribute : Attribute;

[AttributeUsage(AttributeTargets.Field)]
public sealed class MotionImpulseChannelPropertyAttribute : Attribute;

[AttributeUsage(AttributeTargets.Field)]
public sealed class MotionNoiseSettingsPropertyAttribute : Attribute;

[AttributeUsage(AttributeTargets.Field)]
public sealed class EmbeddedAssetPropertyAttribute(bool warnIfNull = false) : Attribute
{
    /// <summary>
    /// False unless asked for; MotionImpulseDefinition passes true for its raw signal, without
    /// which it creates no event.
    /// </summary>
    public bool WarnIfNull = warnIfNull;
}
