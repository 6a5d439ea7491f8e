/*
 * Builds expression trees that read arguments from the Lua stack, use one member and push its
 * value, and compiles them to MemberCall delegates. Getter, Setter and Method each compose a body
 * from Read, ReadOptional, Access, Target and Push, then hand it to Compile. The stack work is
 * done by generic methods of LuaTinker, closed here over the member's declared types. Stack
 * positions are built in as constants, so a delegate fits only the argument layout that it was
 * compiled for.
 */
using System;
using System.Collections.Generic;
using System.Linq.Expressions;
using System.Reflection;

namespace NativeLua;

/// <summary>Takes what it needs from the stack, and pushes the result if there is one.</summary>
delegate void MemberCall(nint L, object? target);

/// <summary>Makes code that uses a member as compiled code does: reflection takes some ten times longer at each call.</summary>
static class MemberCompiler
{
    /// <summary>
    /// Find sees non-public static methods only and expects one method per name. If one of these
    /// became public, the field would be null and the first compilation using it would fail; an
    /// overload would make the lookup ambiguous.
    /// </summary>
    static readonly MethodInfo s_read = Find(nameof(LuaTinker.ReadArgument)), s_push = Find(nameof(LuaTinker.PushResult));
    static readonly MethodInfo s_readOptional = Find(nameof(LuaTinker.ReadOptionalArgument)), s_readNew = Find(nameof(LuaTinker.ReadNewValue));

    /// <summary>
    /// Bodies must refer to these very objects, because Compile declares them as the parameters of
    /// the lambda; another parameter named "L" would be unbound.
    /// </summary>
    static readonly ParameterExpression s_state = Expression.Parameter(typeof(nint), "L");
    static readonly ParameterExpression s_target = Expression.Parameter(typeof(object), "target");

    internal static MemberCall Getter(MemberInfo member) => Compile(Push(Access(member)));

    /// <summary>The new value is argument 3.</summary>
    internal static MemberCall Setter(MemberInfo member, Type type) =>
        Compile(Expression.Assign(Access(member), Expression.Call(s_readNew.MakeGenericMethod(type), s_state, Expression.Constant(3))));

    /// <summary>
    /// Also takes constructors. Parameter i is read from index firstArgument + i.
    /// </summary>
    internal static MemberCall Method(MethodBase method, int firstArgument)
    {
        var body = new List<Expression>();
        var references = new List<ParameterExpression>();
        ParameterInfo[] parameters = method.GetParameters();
        var arguments = new Expression[parameters.Length];
        for (int i = 0; i < arguments.Length; i++)
        {
            Type type = parameters[i].ParameterType;
            // By-reference types are tested first, since such a type cannot be a generic argument;
            // the element type is read instead.
            arguments[i] = type.IsByRef ? Reference(type.GetElementType()!, firstArgument + i)
                : parameters[i].HasDefaultValue ? ReadOptional(parameters[i], firstArgument + i)
                : Read(type, firstArgument + i);
        }
        // The call comes after the assignments to by-reference variables. With firstArgument 2 and
        // parameters (int a, ref int b), index 3 is therefore read before index 2.
        body.Add(Push(method is ConstructorInfo constructor
            ? Expression.New(constructor, arguments)
            : Expression.Call(Target(method.IsStatic, method.DeclaringType!), (MethodInfo)method, arguments)));
        return Compile(Expression.Block(references, body));

        Expression Reference(Type type, int index)
        {
            // The method gets the address of this variable, which is new in each run. What it
            // writes there is not pushed.
            ParameterExpression variable = Expression.Variable(type);
            references.Add(variable);
            body.Add(Expression.Assign(variable, Read(type, index)));
            return variable;
        }
    }

    static MethodInfo Find(string name) => typeof(LuaTinker).GetMethod(name, BindingFlags.Static | BindingFlags.NonPublic)!;

    static MemberCall Compile(Expression body) =>
        Expression.Lambda<MemberCall>(Expression.Block(typeof(void), body), s_state, s_target).Compile();

    static Expression Access(MemberInfo member)
    {
        // The accessors of a property are all static or all not, so the first one decides. Only
        // public ones are listed, so the property must have at least one.
        bool isStatic = member is FieldInfo field ? field.IsStatic : ((PropertyInfo)member).GetAccessors()[0].IsStatic;
        return Expression.MakeMemberAccess(Target(isStatic, member.DeclaringType!), member);
    }

    /// <summary>A boxed value is changed in its box, which Lua has.</summary>
    static Expression? Target(bool isStatic, Type type) =>
        isStatic ? null : type.IsValueType ? Expression.Unbox(s_target, type) : Expression.Convert(s_target, type);

    static Expression Read(Type type, int index) =>
        Expression.Call(s_read.MakeGenericMethod(type), s_state, Expression.Constant(index));

    /// <summary>
    /// The fallback must have exactly the parameter's type: for int? n = 5 reflection gives a boxed
    /// int, which is converted to int? here.
    /// </summary>
    static Expression ReadOptional(ParameterInfo parameter, int index)
    {
        Type type = parameter.ParameterType;
        // The default of a structure is stored as null, that of an enumeration that can be null as its number.
        Expression fallback = parameter.DefaultValue is { } value ? Expression.Convert(Expression.Constant(value), type) : Expression.Default(type);
        return Expression.Call(s_readOptional.MakeGenericMethod(type), s_state, Expression.Constant(index), fallback);
    }

    /// <summary>
    /// The declared type picks the push, not the type of the value at run time. A void call runs
    /// for its effect and pushes nothing.
    /// </summary>
    static Expression Push(Expression value) =>
        value.Type == typeof(void) ? value : Expression.Call(s_push.MakeGenericMethod(value.Type), s_state, value);
}
