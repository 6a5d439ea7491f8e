using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>
/// Moves a light of an effect, or changes its colour and strength, along curves or with the first particle of a system. The light itself stays off for the
/// engine: the game's own lights shine through a <see cref="UserLightGroup"/>.
/// </summary>
public sealed partial class LightController : CachedBehaviour, ISpawnable
{
    [Stored] List<ControllerUnit>? m_controllerUnitList = [];
    /// <summary>Seconds that a curve takes from 0 to 1.</summary>
    [Stored] float m_unitTime = 1;
    float m_timeScaler = 1, m_time;
    Light? m_light;

    public List<ControllerUnit> ControllerUnitList => m_controllerUnitList ??= [];
    public float runtime => m_time;

    /// <summary>Counts from the next start on.</summary>
    public float unitTime
    {
        get => m_unitTime;
        set => m_unitTime = value;
    }

    /// <summary>Finds the components that the units name.</summary>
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
        return true;
    }

    public void RemoveControllerUnit(ControllerUnit unit) => ControllerUnitList.Remove(unit);

    public void OnSpawned() => Restart();
    public void OnDespawned() => Restart();

    protected override void OnAwake()
    {
        TryGetComponent(out m_light);
        m_timeScaler = 1 / m_unitTime;
        Restart();
        Deserialization();
    }

    void Update()
    {
        m_time += Time.deltaTime;
        foreach (ControllerUnit unit in ControllerUnitList) unit.Apply(m_time * m_timeScaler);
    }

    void Restart()
    {
        if (m_light != null) m_light.enabled = false;
        m_time = 0;
    }
}
