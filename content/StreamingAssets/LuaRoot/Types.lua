-- What the scripts use of the engine. An object that Lua gets before its type is defined here has no members.
-- prop, field and method name its members, sprop, sfield and smethod those of the class itself, and ctor a constructor: new, or new_3 for three
-- arguments. Where several methods have one name, the types of the arguments choose: method('GetComponent(string)').
LuaTinker.DefineClass('Engine.Time'):sprop('deltaTime')
LuaTinker.DefineClass('Engine.Vector3'):ctor('float, float, float'):field('x'):field('y'):field('z')
LuaTinker.DefineClass('Engine.Transform'):prop('localPosition'):prop('localEulerAngles'):method('Find')
