namespace Engine;

public abstract partial class Collider : Component;
public partial class BoxCollider : Collider;
public partial class SphereCollider : Collider;
public partial class CapsuleCollider : Collider;
public partial class MeshCollider : Collider;
