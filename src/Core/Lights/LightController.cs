using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>
/// Moves a light of an effect, or changes its colour and strength, along curves or with the first particle of a system. The light itself stays off for the
/// engine: the game's own lights shine through a <see cref="UserLightGroup"/>.
/// </summary>
public sealed class LightController : CachedBehaviour, ISpawnable
{
    [Stored] List<ControllerUnit>? m_controllerUnitList = [];
    /// <summary>Seconds that a curve takes from 0 to 1.</summary>
    [Stored] float m_unitTime = 1;
    float _timeScaler = 1, _time;
    Light? _light;

    public List<ControllerUnit> ControllerUnitList => m_controllerUnitList ??= [];
    public float runtime => _time;

    /// <summary>Takes effect with the next start.</summary>
    public float unitTime
    {
        get => m_unitTime;
        set => m_unitTime = value;
    }

    /// <summary>Finds the components that the units name, anew for those that were changed.</summary>
    public void Deserialization()
    {
        foreach (ControllerUnit unit in ControllerUnitList) unit.Bind(gameObject);
    }

    /// <summary>False when the property has a unit already.</summary>
    public bool AddControllerUnit(ControllerUnit unit)
    {
        foreach (ControllerUnit known in ControllerUnitList)
        {
            if (known.m_componentName == unit.m_componentName && known.m_propertyName == unit.m_propertyName) return false;
        }
        ControllerUnitList.Add(unit);
        unit.Bind(gameObject);
        return true;
    }

    public void RemoveControllerUnit(ControllerUnit unit) => ControllerUnitList.Remove(unit);

    public void OnSpawned() => Restart();
    public void OnDespawned() => Restart();

    protected override void OnAwake()
    {
        TryGetComponent(out _light);
        _timeScaler = 1 / m_unitTime;
        Restart();
        Deserialization();
    }

    void Update()
    {
        _time += Time.deltaTime;
        foreach (ControllerUnit unit in ControllerUnitList) unit.Apply(_time * _timeScaler);
    }

    void Restart()
    {
        if (_light != null) _light.enabled = false;
        _time = 0;
    }

    /// <summary>One property of the light or of its transform, and how it changes.</summary>
    public sealed class ControllerUnit
    {
        [NotStored] public Component? m_component;
        /// <summary>"Transform" or "Light".</summary>
        public string m_componentName = "";
        public string m_propertyName = "";
        /// <summary>"Vector3", "Color", "float" or "Single"; others change nothing.</summary>
        public string m_propertyType = "";
        public AnimationCurve m_curve = AnimationCurve.Linear(0, 0, 1, 1);
        /// <summary>Only as many components are used as the property has.</summary>
        public Vector4 m_start, m_end;
        /// <summary>The place or colour is that of the first particle of this object's system.</summary>
        public bool m_needAttachToParticle;
        public GameObject? m_attachedGameObject;
        [NotStored] public ParticleSystem? m_particleSystem;

        internal void Bind(GameObject owner)
        {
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
            Vector4 value = m_start + (m_end - m_start) * m_curve.Evaluate(time);
            switch (m_component, m_propertyType)
            {
                case (Transform target, "Vector3"): Place(target, new Vector3(value.x, value.y, value.z)); break;
                case (Light light, "Color"):
                    light.color = m_particleSystem != null ? ParticleColor(m_particleSystem) : new Color(value.x, value.y, value.z, value.w);
                    break;
                case (Light light, "float" or "Single"): SetNumber(light, value.x); break;
            }
        }

        void Place(Transform target, in Vector3 value)
        {
            switch (m_propertyName)
            {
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

        /// <summary>Without a particle the light stays where it is.</summary>
        static void Follow(Transform target, ParticleSystem system)
        {
            ParticleInfo first = default;
            if (system.GetParticles(new Span<ParticleInfo>(ref first)) == 0) return;
            bool isLocal = system.main.simulationSpace == ParticleSpace.Local;
            target.position = isLocal ? system.transform.TransformPoint(first.position) : first.position;
        }

        /// <summary>Black without a particle.</summary>
        static Color ParticleColor(ParticleSystem system)
        {
            ParticleInfo first = default;
            return system.GetParticles(new Span<ParticleInfo>(ref first)) == 0 ? Color.black : first.color;
        }
    }
}
