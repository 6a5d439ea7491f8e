// How much of a caster is there, while it fades in or out. What is not blended is there as a whole.
@property _Color color 1 1 1 1
@property _TintColor color 1 1 1 1
@property _Alpha range 0 1 1
@property _DstBlend float 0
@flat float opacity = _DstBlend == 0.0 ? 1.0 : _Color.a * _TintColor.a * _Alpha
