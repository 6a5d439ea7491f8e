/*
 * Records a particle system of an effect and puts the record on another system. CopyFrom finds the
 * effect's root, stores the object's place and then either the sub-emitter links or the main
 * module, the renderer and the modules that are on. ApplyTo mirrors those two modes. A full pass
 * removes the links of the target, so a links-only pass for the same system has to come after it.
 * A module field that is null means that the module is switched off when the record is applied.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Core.Gfx;

/// <summary>
/// A particle system of an effect's template, written down: its object, and each module that is on. It never changes; any other system can be made to
/// look the same. One that emits others has a record of its own, with its links only.
/// </summary>
public sealed class ParticleSystemData
{
    /// <summary>
    /// Stamped on a record by CopyFrom. ApplyTo here doesn't compare it.
    /// </summary>
    public const int Version = 1;
    /// <summary>
    /// The tag of an object without one. It is stored as an empty string and turned back into this
    /// name by ApplyTo.
    /// </summary>
    const string Untagged = "Untagged";

    /// <summary>Below 0 for a record that counts for nothing.</summary>
    public int version;
    public string name = "";
    /// <summary>Names from the effect's root down to the system's parent; empty for the root.</summary>
    public string parentHierarchyPath = "";
    /// <summary>Empty for none.</summary>
    public string tag = "";
    public int layer;
    /// <summary>
    /// The object's own flag, whatever its parents are. ApplyTo leaves it to the caller.
    /// </summary>
    public bool active;
    /// <summary>The system itself, as long as it is in its place.</summary>
    public ParticleSystem? source;
    /// <summary>Its places in the effect's lists of systems and of timed renderers; -1 for none.</summary>
    public int psArrayIndex = -1, psKeyframeIndex = -1, timelineArrayIndex = -1;
    /// <summary>
    /// Relative to the parent, so they give the same place only under a parent that matches
    /// parentHierarchyPath.
    /// </summary>
    public Vector3 localPosition, localScale;
    public Quaternion localRotation;
    public uint randomSeed;
    public bool useAutoRandomSeed;
    /// <summary>
    /// This and the renderer are filled by a full copy and stay null in a record with links only.
    /// </summary>
    public MainModule? mainModule;
    public ParticleSystemRendererData? renderer;
    public EmissionModule? emissionModule;
    public ShapeModule? shapeModule;
    /// <summary>
    /// Filled by a links-only copy. A full copy leaves it null, even when the system has
    /// sub-emitters.
    /// </summary>
    public SubEmittersModule? subEmittersModule;
    public TextureSheetAnimationModule? textureSheetAnimationModule;
    public VelocityOverLifetimeModule? velocityOverLifetimeModule;
    public LimitVelocityOverLifetimeModule? limitVelocityOverLifetimeModule;
    public InheritVelocityModule? inheritVelocityModule;
    public ForceOverLifetimeModule? forceOverLifetimeModule;
    public ColorOverLifetimeModule? colorOverLifetimeModule;
    public ColorBySpeedModule? colorBySpeedModule;
    public SizeOverLifetimeModule? sizeOverLifetimeModule;
    public SizeBySpeedModule? sizeBySpeedModule;
    public RotationOverLifetimeModule? rotationOverLifetimeModule;
    public RotationBySpeedModule? rotationBySpeedModule;
    public ExternalForcesModule? externalForcesModule;
    public NoiseModule? noiseModule;
    public CollisionModule? collisionModule;
    public TriggerModule? triggerModule;
    public LightsModule? lightsModule;
    public TrailModule? trailModule;
    public CustomDataModule? customDataModule;

    /// <param name="subEmitterParentOnly">Only the links to the systems that this one emits.</param>
    public void CopyFrom(ParticleSystem system, bool subEmitterParentOnly, ParticleSystem[]? psArray, ParticleSystemForceField[]? psffArray)
    {
        (Transform place, GameObject owner) = (system.transform, system.gameObject);
        // This can add a component to the system's own object when no effect is found above it, so
        // copying isn't purely a read.
        Transform root = RootOf(place);
        (version, source, name, layer, active) = (Version, system, owner.name, owner.layer, owner.activeSelf);
        // Storing no tag as empty lets ApplyTo tell a tag to set from one to clear.
        tag = owner.CompareTag(Untagged) ? "" : owner.tag;
        // When the system isn't the root, the root was found further up, so the parent can't be
        // null here.
        parentHierarchyPath = place == root ? "" : EngineUtils.GetHierarchyPathFrom(place.parent, root);
        (localPosition, localRotation, localScale) = (place.localPosition, place.localRotation, place.localScale);
        // From here the two kinds of record part: this branch returns before the main module,
        // renderer and other modules are read, and they stay null.
        if (subEmitterParentOnly)
        {
            // With the module off or without links no record is made, and ApplyTo then switches
            // sub-emitters off.
            if (system.subEmitters is not { enabled: true, subEmittersCount: > 0 }) return;
            var links = new SubEmittersModule();
            if (links.CopyFrom(system.subEmitters, psArray)) subEmittersModule = links;
            return;
        }
        (randomSeed, useAutoRandomSeed) = (system.randomSeed, system.useAutoRandomSeed);
        (mainModule, renderer) = (new MainModule(), new ParticleSystemRendererData());
        mainModule.CopyFrom(system.main);
        // A system without a renderer passes null. The renderer record then exists but keeps its
        // default values, with version 0 and enabled false.
        renderer.CopyFrom(system.GetComponent<ParticleSystemRenderer>());
        CopyModules(system, psffArray);
    }

    /// <summary>Makes a system the same as this one; whether its object is active is up to the caller.</summary>
    public void ApplyTo(ParticleSystem system, bool subEmitterParentOnly, ParticleSystem[]? psArray, ParticleSystemForceField[]? psffArray)
    {
        // Touches nothing but the links, so name, place and modules must already have been applied
        // by a full pass. The links are looked up in psArray by index, so it has to be in the
        // order used for copying.
        if (subEmitterParentOnly)
        {
            if (subEmittersModule != null) subEmittersModule.ApplyTo(system, psArray);
            else system.subEmitters.enabled = false;
            return;
        }
        (Transform place, GameObject owner) = (system.transform, system.gameObject);
        (owner.layer, owner.name) = (layer, name);
        // An empty tag resets the object, since a reused one may still carry the tag of its last
        // use. The comparison avoids a write when there is nothing to reset.
        if (tag.Length > 0) owner.tag = tag;
        else if (!owner.CompareTag(Untagged)) owner.tag = Untagged;
        (place.localPosition, place.localRotation, place.localScale) = (localPosition, localRotation, localScale);
        (system.randomSeed, system.useAutoRandomSeed) = (randomSeed, useAutoRandomSeed);
        // A record that was made with links only has no main module, and the target then keeps its
        // own.
        mainModule?.ApplyTo(system);
        if (renderer != null && system.TryGetComponent(out ParticleSystemRenderer? own)) renderer.ApplyTo(own);
        // Links of an earlier use would make the system emit into systems of another effect. The
        // links-only pass sets the right ones later.
        ClearSubEmitters(system.subEmitters);
        ApplyModules(system, psffArray);
    }

    /// <summary>
    /// Makes a record for each module that is on. One that is off is skipped and its field isn't
    /// set back to null, so this expects a record that hasn't been filled before. Sub-emitters are
    /// missing here because CopyFrom handles them in its links-only mode.
    /// </summary>
    void CopyModules(ParticleSystem system, ParticleSystemForceField[]? psffArray)
    {
        if (system.emission.enabled) (emissionModule = new EmissionModule()).CopyFrom(system.emission);
        if (system.shape.enabled) (shapeModule = new ShapeModule()).CopyFrom(system.shape);
        if (system.textureSheetAnimation.enabled) (textureSheetAnimationModule = new TextureSheetAnimationModule()).CopyFrom(system.textureSheetAnimation);
        if (system.velocityOverLifetime.enabled) (velocityOverLifetimeModule = new VelocityOverLifetimeModule()).CopyFrom(system.velocityOverLifetime);
        if (system.limitVelocityOverLifetime.enabled)
            (limitVelocityOverLifetimeModule = new LimitVelocityOverLifetimeModule()).CopyFrom(system.limitVelocityOverLifetime);
        if (system.inheritVelocity.enabled) (inheritVelocityModule = new InheritVelocityModule()).CopyFrom(system.inheritVelocity);
        if (system.forceOverLifetime.enabled) (forceOverLifetimeModule = new ForceOverLifetimeModule()).CopyFrom(system.forceOverLifetime);
        if (system.colorOverLifetime.enabled) (colorOverLifetimeModule = new ColorOverLifetimeModule()).CopyFrom(system.colorOverLifetime);
        if (system.colorBySpeed.enabled) (colorBySpeedModule = new ColorBySpeedModule()).CopyFrom(system.colorBySpeed);
        if (system.sizeOverLifetime.enabled) (sizeOverLifetimeModule = new SizeOverLifetimeModule()).CopyFrom(system.sizeOverLifetime);
        if (system.sizeBySpeed.enabled) (sizeBySpeedModule = new SizeBySpeedModule()).CopyFrom(system.sizeBySpeed);
        if (system.rotationOverLifetime.enabled) (rotationOverLifetimeModule = new RotationOverLifetimeModule()).CopyFrom(system.rotationOverLifetime);
        if (system.rotationBySpeed.enabled) (rotationBySpeedModule = new RotationBySpeedModule()).CopyFrom(system.rotationBySpeed);
        // Needs the list of force fields as well, and ApplyModules passes one to the same record;
        // the other modules do without it.
        if (system.externalForces.enabled) (externalForcesModule = new ExternalForcesModule()).CopyFrom(system.externalForces, psffArray);
        if (system.noise.enabled) (noiseModule = new NoiseModule()).CopyFrom(system.noise);
        if (system.collision.enabled) (collisionModule = new CollisionModule()).CopyFrom(system.collision);
        if (system.trigger.enabled) (triggerModule = new TriggerModule()).CopyFrom(system.trigger);
        if (system.lights.enabled) (lightsModule = new LightsModule()).CopyFrom(system.lights);
        if (system.trails.enabled) (trailModule = new TrailModule()).CopyFrom(system.trails);
        if (system.customData.enabled) (customDataModule = new CustomDataModule()).CopyFrom(system.customData);
    }

    /// <summary>A module without a record is off.</summary>
    void ApplyModules(ParticleSystem system, ParticleSystemForceField[]? psffArray)
    {
        // The switch is set from the record first, in both directions, so a module left on by an
        // earlier use goes off. For example, with noiseModule null and noise on in the target,
        // noise ends up off and its other settings stay untouched. A module added to CopyModules
        // needs its pair of lines here too.
        system.emission.enabled = emissionModule != null;
        emissionModule?.ApplyTo(system);
        system.shape.enabled = shapeModule != null;
        shapeModule?.ApplyTo(system);
        system.textureSheetAnimation.enabled = textureSheetAnimationModule != null;
        textureSheetAnimationModule?.ApplyTo(system);
        system.velocityOverLifetime.enabled = velocityOverLifetimeModule != null;
        velocityOverLifetimeModule?.ApplyTo(system);
        system.limitVelocityOverLifetime.enabled = limitVelocityOverLifetimeModule != null;
        limitVelocityOverLifetimeModule?.ApplyTo(system);
        system.inheritVelocity.enabled = inheritVelocityModule != null;
        inheritVelocityModule?.ApplyTo(system);
        system.forceOverLifetime.enabled = forceOverLifetimeModule != null;
        forceOverLifetimeModule?.ApplyTo(system);
        system.colorOverLifetime.enabled = colorOverLifetimeModule != null;
        colorOverLifetimeModule?.ApplyTo(system);
        system.colorBySpeed.enabled = colorBySpeedModule != null;
        colorBySpeedModule?.ApplyTo(system);
        system.sizeOverLifetime.enabled = sizeOverLifetimeModule != null;
        sizeOverLifetimeModule?.ApplyTo(system);
        system.sizeBySpeed.enabled = sizeBySpeedModule != null;
        sizeBySpeedModule?.ApplyTo(system);
        system.rotationOverLifetime.enabled = rotationOverLifetimeModule != null;
        rotationOverLifetimeModule?.ApplyTo(system);
        system.rotationBySpeed.enabled = rotationBySpeedModule != null;
        rotationBySpeedModule?.ApplyTo(system);
        // The force fields come from the caller's array, so it has to fit the one used for
        // copying.
        system.externalForces.enabled = externalForcesModule != null;
        externalForcesModule?.ApplyTo(system, psffArray);
        system.noise.enabled = noiseModule != null;
        noiseModule?.ApplyTo(system);
        system.collision.enabled = collisionModule != null;
        collisionModule?.ApplyTo(system);
        system.trigger.enabled = triggerModule != null;
        triggerModule?.ApplyTo(system);
        system.lights.enabled = lightsModule != null;
        lightsModule?.ApplyTo(system);
        system.trails.enabled = trailModule != null;
        trailModule?.ApplyTo(system);
        system.customData.enabled = customDataModule != null;
        customDataModule?.ApplyTo(system);
    }

    /// <summary>The effect that the system belongs to; one that is on its own becomes one.</summary>
    static Transform RootOf(Transform system)
    {
        // Starts at the system itself, so a system that carries the component is its own root.
        // With effects inside effects the nearest one wins, and paths are measured from there.
        for (Transform? above = system; above != null; above = above.parent)
        {
            if (above.TryGetComponent(out VFXffectData? _)) return above;
        }
        // The component goes on the system's own object, not on its topmost parent. CopyFrom then
        // finds place equal to root and stores an empty path, and a second call finds the same
        // root again.
        return system.gameObject.AddComponent<VFXffectData>().transform;
    }

    /// <summary>
    /// Used by the full pass of ApplyTo, which leaves the system without links and with the module
    /// off.
    /// </summary>
    static void ClearSubEmitters(ParticleSubEmitters target)
    {
        // Goes from the last to the first because removing a link moves the later ones down. With
        // three links it removes 2, 1 and 0; counting up would skip some and run past the end.
        for (int i = target.subEmittersCount - 1; i >= 0; i--) target.RemoveSubEmitter(i);
        target.enabled = false;
    }
}
