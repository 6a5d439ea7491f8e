-- What the scripts use of the engine. An object that Lua gets before its type is defined here has no members.
LuaTinker.DefineClass('Engine.Time'):sprop('deltaTime')
LuaTinker.DefineClass('Engine.Vector3'):ctor('float, float, float'):field('x'):field('y'):field('z')
LuaTinker.DefineClass('Engine.Transform'):prop('localPosition'):prop('localEulerAngles'):method('Find')
