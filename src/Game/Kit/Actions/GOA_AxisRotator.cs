using System;
using Engine;
using Morvek.Core;

namespace GOActions;

/// <summary>Turns its object about one axis to an angle, the shorter way; or to where it moves.</summary>
public sealed class GOA_AxisRotator : Behaviour, ISpawnable
{
    /// <summary>A shorter way says more about rounding than about where the object goes.</summary>
    const float ShortestWay = 0.001f;

    [Stored] Axis m_axis;
    [Stored] bool m_localSpace, m_followMovement;
    [Stored] float m_targetAngleInDegree, m_speedInDegree = 360;
    float _curAngleInDegree;
    Vector3 _lastPosition;
    bool _knowsPose;
    /// <summary>How this component left the object.</summary>
    Quaternion _leftRotation;
    /// <summary>As the component woke, before anybody turned the object; null until then.</summary>
    (bool IsOn, float Target, float Speed, Quaternion Rotation)? _own;

    public enum Axis { X = 0, Y = 1, Z = 2 }

    Vector3 Place => m_localSpace ? transform.localPosition : transform.position;

    Quaternion Rotation => m_localSpace ? transform.localRotation : transform.rotation;

    Vector3 Angles
    {
        get => m_localSpace ? transform.localEulerAngles : transform.eulerAngles;
        set
        {
            if (m_localSpace) transform.localEulerAngles = value;
            else transform.eulerAngles = value;
            _leftRotation = Rotation;
        }
    }

    public void OnTargetAngleInDegree() => SetTargetAngle(m_targetAngleInDegree);
    public void SetSpeed(float speedInDegree) => m_speedInDegree = MathF.Abs(speedInDegree);

    public void SetTargetAngle(float angleInDegree, float speedInDegree = -1)
    {
        if (speedInDegree > 0) m_speedInDegree = speedInDegree;
        // One that rests may have been turned by others meanwhile.
        if (!_knowsPose || !enabled && !Rotation.Equals(_leftRotation)) TakePose();
        _curAngleInDegree = Normalize(_curAngleInDegree);
        float way = Normalize(angleInDegree) - _curAngleInDegree;
        if (way < 0) way += 360;
        m_targetAngleInDegree = _curAngleInDegree + (way <= 180 ? way : way - 360);
        enabled = true;
    }

    /// <summary>A door that the last user has opened is closed for the next one, and a boat lies as it is put.</summary>
    public void OnDespawned()
    {
        if (_own is { } own) (enabled, m_targetAngleInDegree, m_speedInDegree, transform.localRotation) = own;
        _knowsPose = false;
    }

    void Awake() => _own = (enabled, m_targetAngleInDegree, m_speedInDegree, transform.localRotation);

    void Update()
    {
        if (!_knowsPose) TakePose();
        float way = m_targetAngleInDegree - _curAngleInDegree, step = Time.deltaTime * MathF.Abs(m_speedInDegree);
        bool isThere = MathF.Abs(way) <= step;
        _curAngleInDegree = isThere ? Normalize(m_targetAngleInDegree) : _curAngleInDegree + MathF.CopySign(step, way);
        Vector3 angles = Angles;
        angles[(int)m_axis] = _curAngleInDegree;
        Angles = angles;
        if (m_followMovement) Follow();
        else if (isThere) enabled = false;
    }

    /// <summary>Whoever sets a target before the first frame means the shorter way from here, too. What has not moved yet has no other heading.</summary>
    void TakePose()
    {
        (_lastPosition, _curAngleInDegree, _leftRotation, _knowsPose) = (Place, Normalize(Angles[(int)m_axis]), Rotation, true);
        if (m_followMovement) m_targetAngleInDegree = _curAngleInDegree;
    }

    /// <summary>The object's x axis goes ahead; about the X axis its z axis does. What stops keeps its heading.</summary>
    void Follow()
    {
        Vector3 way = Place - _lastPosition;
        (float ahead, float aside) = m_axis switch
        {
            Axis.X => (way.z, -way.y),
            Axis.Y => (way.x, -way.z),
            _ => (way.x, way.y),
        };
        if (ahead * ahead + aside * aside < ShortestWay * ShortestWay) return;
        _lastPosition += way;
        SetTargetAngle(MathF.Atan2(aside, ahead) * 180 / MathF.PI);
    }

    static float Normalize(float angle) => angle % 360 is var rest && rest < 0 ? rest + 360 : rest;
}
