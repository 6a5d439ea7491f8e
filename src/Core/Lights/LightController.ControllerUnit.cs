/*
 * Drives one property of a light or its transform from a curve or a particle. Bind turns the
 * stored component name into a component and has to run before Apply has any effect;
 * LightController calls it on awake and when a unit is added. In each update Apply blends from
 * m_start to m_end and passes the value on by component and property type, while a bound particle
 * system takes the place of the curve for positions and colours.
 */
using System;
using Engine;

namespace Morvek.Gfx;

partial class LightController
{
    /// <summary>One property of the light or of its transform, and how it changes.</summary>
    public sealed class ControllerUnit
    {
        [NotStored] public Component? m_component;
        /// <summary>"Transform" or "Light".</summary>
        public string m_componentName = "";
        /// <summary>
        /// Compared exactly, including case, in Place and SetNumber; a name they do not list
        /// changes nothing.
        /// </summary>
        public string m_propertyName = "";
        /// <summary>"Vector3", "Color", "float" or "Single"; others change nothing.</summary>
        public string m_propertyType = "";
        public AnimationCurve m_curve = AnimationCurve.Linear(0, 0, 1, 1);
        /// <summary>As many components as the property has.</summary>
        public Vector4 m_start, m_end;
        /// <summary>The place or colour is that of the first particle of this object's system.</summary>
        public bool m_needAttachToParticle;
        /// <summary>
        /// Read only in Bind, and only if m_needAttachToParticle is set, so a change needs another
        /// Bind.
        /// </summary>
        public GameObject? m_attachedGameObject;
        [NotStored] public ParticleSystem? m_particleSystem;

        internal void Bind(GameObject owner)
        {
            // An unknown name gives null, which makes Apply return at once.
            m_component = m_componentName switch
            {
                "Transform" => owner.transform,
                "Light" => owner.GetComponent<Light>(),
                _ => null,
            };
            if (m_needAttachToParticle && m_attachedGameObject != null) m_particleSystem = m_attachedGameObject.GetComponent<ParticleSystem>();
        }

        internal void Apply(float time)
        {
            if (m_component == null) return;
            // The curve's result is not clamped here: from 2 to 6, a result of 0.25 gives 3 and
            // 1.5 gives 8. The time goes on past 1, where the curve's own wrapping decides.
            Vector4 value = m_start + (m_end - m_start) * m_curve.Evaluate(time);
            // Component and type name must fit together; a Light with "Vector3" matches no case
            // and stays as it is.
            switch (m_component, m_propertyType)
            {
                case (Transform target, "Vector3"): Place(target, new Vector3(value.x, value.y, value.z)); break;
                // The property name is not looked at here, so a "Color" unit on a Light sets its
                // colour whatever it is called.
                case (Light light, "Color"): light.color = m_particleSystem != null ? ParticleColor(m_particleSystem) : new Color(value.x, value.y, value.z, value.w); break;
                case (Light light, "float" or "Single"): SetNumber(light, value.x); break;
            }
        }

        void Place(Transform target, in Vector3 value)
        {
            switch (m_propertyName)
            {
                // The condition covers both names. Without a particle system they fall through to
                // the two cases below.
                case "position" or "localPosition" when m_particleSystem != null: Follow(target, m_particleSystem); break;
                case "position": target.position = value; break;
                case "localPosition": target.localPosition = value; break;
                case "eulerAngles": target.eulerAngles = value; break;
                case "localEulerAngles": target.localEulerAngles = value; break;
                case "localScale": target.localScale = value; break;
            }
        }

        void SetNumber(Light light, float value)
        {
            switch (m_propertyName)
            {
                case "range": light.range = value; break;
                case "intensity": light.intensity = value; break;
                case "spotAngle": light.spotAngle = value; break;
            }
        }

        /// <summary>Stays where it is while there is no particle.</summary>
        static void Follow(Transform target, ParticleSystem system)
        {
            // Room for a single particle on the stack, so reading it each frame needs no array.
            ParticleInfo first = default;
            if (system.GetParticles(new Span<ParticleInfo>(ref first)) == 0) return;
            // In local simulation the particle's position is relative to its system and must be
            // converted, because target.position is in world space.
            bool isLocal = system.main.simulationSpace == ParticleSpace.Local;
            target.position = isLocal ? system.transform.TransformPoint(first.position) : first.position;
        }

        /// <summary>Black while there is no particle.</summary>
        static Color ParticleColor(ParticleSystem system)
        {
            ParticleInfo first = default;
            return system.GetParticles(new Span<ParticleInfo>(ref first)) == 0 ? Color.black : first.color;
        }
    }
}
