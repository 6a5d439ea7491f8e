using System;
using Engine;

namespace GOActions;

/// <summary>Turns its object about one axis to an angle, the shorter way; or to where it moves.</summary>
public sealed class GOA_AxisRotator : Behaviour
{
    [Stored] Axis m_axis;
    [Stored] bool m_localSpace, m_followMovement;
    [Stored] float m_targetAngleInDegree, m_speedInDegree = 360;
    float _curAngleInDegree;
    Vector3 _lastPosition;
    bool _knowsPose;

    public enum Axis { X = 0, Y = 1, Z = 2 }

    Vector3 Place => m_localSpace ? transform.localPosition : transform.position;

    Vector3 Angles
    {
        get => m_localSpace ? transform.localEulerAngles : transform.eulerAngles;
        set
        {
            if (m_localSpace) transform.localEulerAngles = value;
            else transform.eulerAngles = value;
        }
    }

    public void OnTargetAngleInDegree() => SetTargetAngle(m_targetAngleInDegree);
    public void SetSpeed(float speedInDegree) => m_speedInDegree = MathF.Abs(speedInDegree);

    public void SetTargetAngle(float angleInDegree, float speedInDegree = -1)
    {
        if (speedInDegree > 0) m_speedInDegree = speedInDegree;
        if (!_knowsPose) TakePose();
        _curAngleInDegree = Normalize(_curAngleInDegree);
        float way = Normalize(angleInDegree) - _curAngleInDegree;
        if (way < 0) way += 360;
        m_targetAngleInDegree = _curAngleInDegree + (way <= 180 ? way : way - 360);
        enabled = true;
    }

    void Start()
    {
        if (!_knowsPose) TakePose();
    }

    void Update()
    {
        float way = m_targetAngleInDegree - _curAngleInDegree, step = Time.deltaTime * MathF.Abs(m_speedInDegree);
        bool isThere = MathF.Abs(way) <= step;
        _curAngleInDegree = isThere ? Normalize(m_targetAngleInDegree) : _curAngleInDegree + MathF.CopySign(step, way);
        Vector3 angles = Angles;
        angles[(int)m_axis] = _curAngleInDegree;
        Angles = angles;
        if (m_followMovement) Follow();
        else if (isThere) enabled = false;
    }

    /// <summary>Whoever sets a target before the first frame means the shorter way from here, too.</summary>
    void TakePose() => (_lastPosition, _curAngleInDegree, _knowsPose) = (Place, Normalize(Angles[(int)m_axis]), true);

    void Follow()
    {
        Vector3 way = Place - _lastPosition;
        _lastPosition += way;
        float heading = m_axis switch
        {
            Axis.X => MathF.Atan2(way.y, way.z),
            Axis.Y => MathF.Atan2(way.z, way.x),
            _ => MathF.Atan2(way.y, way.x),
        };
        SetTargetAngle(heading * 180 / MathF.PI);
    }

    static float Normalize(float angle) => angle % 360 is var rest && rest < 0 ? rest + 360 : rest;
}
