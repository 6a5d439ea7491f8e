using System;

namespace Engine;

public partial class Transform : Component
{
    public Vector3 position { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Quaternion rotation { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Vector3 eulerAngles { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Vector3 localPosition { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Quaternion localRotation { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Vector3 localEulerAngles { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Vector3 localScale { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Vector3 lossyScale => throw new NotImplementedException();
    public Vector3 forward { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Vector3 right => throw new NotImplementedException();
    public Vector3 up => throw new NotImplementedException();
    public Transform? parent { get => throw new NotImplementedException(); set => throw new NotImplementedException(); }
    public Transform root => throw new NotImplementedException();
    public int childCount => throw new NotImplementedException();
    public Matrix4x4 localToWorldMatrix => throw new NotImplementedException();
    public Matrix4x4 worldToLocalMatrix => throw new NotImplementedException();

    public Transform GetChild(int index) => throw new NotImplementedException();
    public void SetParent(Transform? parent, bool keepWorld = true) => throw new NotImplementedException();
    public int GetSiblingIndex() => throw new NotImplementedException();
    public void SetSiblingIndex(int index) => throw new NotImplementedException();
    public Transform? Find(string path) => throw new NotImplementedException();
    public bool IsChildOf(Transform? other) => throw new NotImplementedException();
    public void SetPositionAndRotation(Vector3 position, Quaternion rotation) => throw new NotImplementedException();
    public void LookAt(Vector3 point, Vector3 up) => throw new NotImplementedException();
    public Vector3 TransformPoint(Vector3 point) => throw new NotImplementedException();
    public Vector3 TransformVector(Vector3 vector) => throw new NotImplementedException();
    public Vector3 TransformDirection(Vector3 direction) => throw new NotImplementedException();
    public Vector3 InverseTransformPoint(Vector3 point) => throw new NotImplementedException();
    public Vector3 InverseTransformVector(Vector3 vector) => throw new NotImplementedException();
    public Vector3 InverseTransformDirection(Vector3 direction) => throw new NotImplementedException();
}
