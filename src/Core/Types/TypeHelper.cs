using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.IO;
using System.Reflection;
using System.Text;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Finds types and members by the names and signatures that scripts write. Types once found are shared by all instances; each
/// instance searches the namespaces that it was given. Main thread only.
/// </summary>
public sealed class TypeHelper
{
    /// <summary>Limits names from scripts: the runtime fails on types with thousands of levels.</summary>
    const int MaxNameLength = 2000, MaxBrackets = 100;

    static readonly (string Keyword, Type Type)[] s_keywords =
    [
        ("object", typeof(object)), ("void", typeof(void)), ("bool", typeof(bool)), ("char", typeof(char)),
        ("byte", typeof(byte)), ("sbyte", typeof(sbyte)), ("short", typeof(short)), ("ushort", typeof(ushort)),
        ("int", typeof(int)), ("uint", typeof(uint)), ("long", typeof(long)), ("ulong", typeof(ulong)),
        ("float", typeof(float)), ("double", typeof(double)), ("decimal", typeof(decimal)), ("string", typeof(string)),
    ];

    /// <summary>Full names by keyword or alias.</summary>
    static readonly Dictionary<string, string> s_typenameAlias = [];
    static readonly Dictionary<string, Type> s_typeCache = [];
    static TypeHelper? s_sharedInstance;

    static readonly char[] s_genericTagChars = ['<', '`', '[', ']', '>'];
    static readonly StringBuilder s_stringBuilder = new(100);

    readonly List<string> _namespaceList = [];

    /// <summary>By character code.</summary>
    readonly CharStatInfo[] _charStat = new CharStatInfo[256];

    static TypeHelper()
    {
        foreach (var (keyword, type) in s_keywords)
        {
            s_typenameAlias.Add(keyword, type.FullName!);
            s_typeCache.Add(keyword, type);
            if (type != typeof(void)) s_typeCache.Add($"{keyword}[]", type.MakeArrayType());
        }
        CacheType(typeof(void), true);
        CacheType<object>(true);
        CacheType<bool>(true);
        CacheType<char>(true);
        CacheType<byte>(true);
        CacheType<sbyte>(true);
        CacheType<short>(true);
        CacheType<ushort>(true);
        CacheType<int>(true);
        CacheType<uint>(true);
        CacheType<long>(true);
        CacheType<ulong>(true);
        CacheType<float>(true);
        CacheType<double>(true);
        CacheType<decimal>(true);
        CacheType<string>(true);
        CacheType(typeof(Dictionary<string, string>), true);
        CacheType(typeof(Dictionary<string, object>), true);
    }

    public TypeHelper() => MarkCharacters();

    /// <summary>An instance for code without one of its own.</summary>
    public static TypeHelper sharedInstance => s_sharedInstance ??= new TypeHelper();

    /// <summary>The namespaces to search, in this order.</summary>
    public List<string> namespaceList => _namespaceList;

    public void AddNamespace(string name)
    {
        if (!_namespaceList.Contains(name)) _namespaceList.Add(name);
    }

    public void ClearNamespace() => _namespaceList.Clear();

    /// <summary>False when the alias is taken.</summary>
    public static bool AddAlias(string alias, Type type) => s_typenameAlias.TryAdd(alias, type.FullName!);

    /// <summary>Lets a type be found by its full name, and by its name in code as well. A name that is taken stays with its type.</summary>
    public static bool CacheType(Type? type, bool withShortName)
    {
        if (type == null) return false;
        Remember(type.FullName!, type, "TypeHelper.CacheType[FullName] failed: {0}, already exists: {1}");
        if (withShortName) Remember(type.ToGenericTypeString(), type, "TypeHelper.CacheType[ShortName] failed: {0}, already exists: {1}");
        return true;
    }

    /// <summary>The type, its array and its list.</summary>
    public static bool CacheType<T>(bool withShortName) =>
        CacheType(typeof(T), withShortName) & CacheType(typeof(T[]), withShortName) & CacheType(typeof(List<T>), withShortName);

    public static bool CacheType(string typeName) => TryFindType(typeName, out _);

    static void Remember(string name, Type type, string complaint)
    {
        if (!s_typeCache.TryAdd(name, type) && s_typeCache[name] != type)
            ULogFile.Shared.instance.LogError(complaint, type.FullName, s_typeCache[name].FullName);
    }

    /// <summary>Finds a type by its name, with or without the assembly, in all loaded assemblies.</summary>
    public static Type? GetType(string? name)
    {
        if (string.IsNullOrEmpty(name) || IsTooLong(name)) return null;
        try
        {
            return Type.GetType(name, FindLoaded, null, false) ?? FindEverywhere(name);
        }
        catch (Exception e) when (e is ArgumentException or TypeLoadException or IOException or BadImageFormatException)
        {
            // A text that cannot be a name at all.
            return null;
        }
    }

    // Searched by hand: the runtime remembers a failed search, and would miss an assembly that is loaded later.
    static Assembly? FindLoaded(AssemblyName name) =>
        Array.Find(AppDomain.CurrentDomain.GetAssemblies(), assembly => AssemblyName.ReferenceMatchesDefinition(name, assembly.GetName()));

    // Asking every assembly takes some microseconds; a table of all their types takes a tenth of a second to fill.
    static Type? FindEverywhere(string name)
    {
        foreach (Assembly assembly in AppDomain.CurrentDomain.GetAssemblies())
        {
            if (assembly.GetType(name) is { } type) return type;
        }
        return null;
    }

    public static bool TryFindType(string typeName, [NotNullWhen(true)] out Type? type)
    {
        if (s_typeCache.TryGetValue(typeName, out type)) return true;
        type = GetType(typeName);
        return CacheType(type, false);
    }

    /// <summary>A keyword, an alias, a full name, or a name in one of the given namespaces or of this instance's own.</summary>
    public Type? FindType(string? typeName, List<string>? namespaceList = null)
    {
        if (string.IsNullOrEmpty(typeName)) return null;
        if (s_typeCache.TryGetValue(typeName, out Type? type)) return type;
        if (s_typenameAlias.TryGetValue(typeName, out string? fullName))
        {
            typeName = fullName;
            if (s_typeCache.TryGetValue(typeName, out type)) return type;
        }
        return GetType(typeName) ?? FindIn(namespaceList, typeName) ?? FindIn(_namespaceList, typeName);
    }

    static Type? FindIn(List<string>? namespaces, string typeName)
    {
        if (namespaces == null) return null;
        foreach (string space in namespaces)
        {
            if (TryFindType($"{space}.{typeName}", out Type? type)) return type;
        }
        return null;
    }

    /// <summary>Always true: an assembly that is loaded later can bring any namespace.</summary>
    public static bool IsNamespaceExists(string name) => true;

    /// <summary>Only the direct base counts.</summary>
    public static bool IsBaseOn(Type type, Type parentType) => type.BaseType == parentType;

    public static string ToGenericTypeString(Type type) => Morvek.Base.TypeExtensions.ToGenericTypeString(type);

    public static string LinkNamespace(string[]? parts) => parts == null ? "" : string.Join('.', parts);
    public static string LinkNamespace(List<string>? parts) => parts == null ? "" : string.Join('.', parts);

    /// <summary>Cuts at every dot, also at one inside of generic brackets.</summary>
    /// <param name="namespaces">Null when there is no dot.</param>
    public static string RemoveNamespace(string name, out List<string>? namespaces)
    {
        namespaces = SplitNamespace(name);
        return name[(name.LastIndexOf('.') + 1)..];
    }

    /// <summary>Null for a type without a namespace.</summary>
    public static string[]? GetNamespaceList(Type type) => type.Namespace?.Split('.');

    /// <summary>The parts before the last one, up to the first generic bracket. Null when there are none.</summary>
    public List<string>? GetNamespaceList(string name)
    {
        int end = name.AsSpan().IndexOfAny(s_genericTagChars);
        return SplitNamespace(end < 0 ? name : name[..end]);
    }

    static List<string>? SplitNamespace(string name)
    {
        int last = name.LastIndexOf('.');
        return last < 0 ? null : [.. name[..last].Split('.')];
    }

    // Generic types come in two forms: "Dictionary`2[int,List`1[int]]" and "Dictionary<int,List<int>>".

    static bool IsTooLong(ReadOnlySpan<char> name) => name.Length > MaxNameLength || name.Count('<') + name.Count('[') > MaxBrackets;

    /// <summary>Null when the name or one of its arguments is not known.</summary>
    public TypeHolder? ParseFullTypeName(string? typeName)
    {
        if (IsTooLong(typeName)) return null;
        string? name = TrimScan(typeName);
        return _charStat['<'].count == 0 ? ParseHostName(name) : ParseDefinedName(name);
    }

    public TypeHolder? ParseHostFullTypeName(string? typeName) => IsTooLong(typeName) ? null : ParseHostName(Trim(typeName));

    TypeHolder? ParseHostName(string? typeName)
    {
        int mark = typeName?.IndexOf('`') ?? -1;
        if (mark < 0) return Hold(FindType(typeName));
        int open = typeName!.IndexOf('['), close = typeName.LastIndexOf(']');
        if (open <= mark + 1 || close < open) return null;
        if (!int.TryParse(typeName.AsSpan(mark + 1, open - mark - 1), NumberStyles.Integer, CultureInfo.InvariantCulture, out int arity) || arity <= 0)
            return null;

        var arguments = new List<TypeHolder>();
        foreach (string argument in SplitArguments(typeName[(open + 1)..close], '[', ']'))
        {
            if (ParseHostFullTypeName(argument) is not { } parsed) return null;
            arguments.Add(parsed);
        }
        return Construct(typeName[..open], arguments);
    }

    TypeHolder? ParseDefinedName(string? typeName)
    {
        int open = typeName?.IndexOf('<') ?? -1;
        if (open < 0) return Hold(FindType(typeName));
        int close = typeName!.LastIndexOf('>');
        if (close < open) return null;

        var arguments = new List<TypeHolder>();
        foreach (string argument in SplitArguments(typeName[(open + 1)..close], '<', '>'))
        {
            if (ParseDefinedName(argument) is not { } parsed) return null;
            arguments.Add(parsed);
        }
        return Construct($"{typeName[..open]}`{arguments.Count}", arguments);
    }

    static TypeHolder? Hold(Type? type) => type == null ? null : new TypeHolder { type = type };

    TypeHolder? Construct(string definitionName, List<TypeHolder> arguments)
    {
        if (FindType(definitionName) is not { IsGenericTypeDefinition: true } definition) return null;
        try
        {
            return new TypeHolder { type = definition.MakeGenericType(TypesOf(arguments)), genericTypeInfoList = arguments };
        }
        catch (ArgumentException)
        {
            // The number of arguments is wrong, or one of them violates a constraint.
            return null;
        }
    }

    static Type[] TypesOf(List<TypeHolder> holders) => holders.ConvertAll(static holder => holder.type).ToArray();

    /// <summary>Cuts at the commas outside of brackets. Nothing after the last comma is no argument.</summary>
    static List<string> SplitArguments(string text, char open, char close)
    {
        var pieces = new List<string>();
        int depth = 0, start = 0;
        for (int i = 0; i < text.Length; i++)
        {
            if (text[i] == open) depth++;
            else if (text[i] == close) depth--;
            else if (text[i] == ',' && depth == 0)
            {
                pieces.Add(text[start..i]);
                start = i + 1;
            }
        }
        if (start < text.Length) pieces.Add(text[start..]);
        return pieces;
    }

    /// <summary>
    /// Takes apart a text like "void Tool.Fill&lt;int&gt;( string name, int count )". A text without any blank has no result type.
    /// </summary>
    /// <param name="argName">The types of the arguments. Null without any.</param>
    public bool ParseMethodSignature(
        string? signature, out string returnType, out string methodName, out List<string>? tArgName, out List<string>? argName)
    {
        (returnType, methodName, tArgName, argName) = ("", "", null, null);
        if (signature.IsNullOrWhiteSpace()) return false;

        int start = SkipWhite(signature!, 0), end = FindWhite(signature!, start);
        if (end < signature!.Length) (returnType, start) = (signature[start..end], SkipWhite(signature, end));
        if (start == signature.Length) return false;

        end = start;
        while (end < signature.Length && signature[end] is not ('(' or '<') && !IsWriteSpaceChar(signature[end])) end++;
        methodName = signature[start..end];
        tArgName = ReadGenericNames(signature, ref end);
        argName = ReadArgumentTypes(signature.AsSpan(end));
        return true;
    }

    int SkipWhite(string text, int at)
    {
        while (at < text.Length && IsWriteSpaceChar(text[at])) at++;
        return at;
    }

    int FindWhite(string text, int at)
    {
        while (at < text.Length && !IsWriteSpaceChar(text[at])) at++;
        return at;
    }

    /// <summary>The names up to the first closing bracket: one inside of another is not understood.</summary>
    List<string>? ReadGenericNames(string signature, ref int at)
    {
        int open = signature.AsSpan(at).IndexOfAny('<', '(') + at;
        if (open < at || signature[open] == '(') return null;
        int close = signature.IndexOf('>', open);
        if (close < 0) return null;
        string names = Trim(signature[(open + 1)..close])!;
        if (names.AsSpan().Trim(',').IsEmpty) return null;
        at = close;
        return [.. names.Split(',', StringSplitOptions.RemoveEmptyEntries)];
    }

    static List<string>? ReadArgumentTypes(ReadOnlySpan<char> text)
    {
        int open = text.IndexOf('(');
        if (open < 0) return null;
        text = text[(open + 1)..];
        int close = text.IndexOf(')');
        if (close <= 0) return null;

        var types = new List<string>();
        foreach (string argument in SplitArguments(text[..close].ToString(), '<', '>'))
        {
            ReadOnlySpan<char> entry = argument.AsSpan().Trim();
            int blank = entry.IndexOf(' ');
            if (!entry.IsEmpty) types.Add((blank < 0 ? entry : entry[..blank]).Trim().ToString());
        }
        return types;
    }

    /// <summary>Takes apart a text like "int count".</summary>
    public bool ParseMemberSignature(string? signature, out string typeName, out string memberName)
    {
        (typeName, memberName) = ("", "");
        if (signature.IsNullOrWhiteSpace()) return false;
        string text = signature!.Trim();
        int end = FindWhite(text, 0);
        if (end == text.Length) return false;
        (typeName, memberName) = (text[..end], text[SkipWhite(text, end)..]);
        return true;
    }

    void MarkCharacters()
    {
        foreach (char c in " \t\n\r") _charStat[c].isWriteSpaceChar = true;
        foreach (char c in s_genericTagChars) _charStat[c].isGenericTagChar = true;
        ClearTags();
    }

    void ClearTags()
    {
        foreach (char c in s_genericTagChars) _charStat[c].Clear();
    }

    public bool IsWriteSpaceChar(char c) => c < _charStat.Length && _charStat[c].isWriteSpaceChar;
    public bool IsGenericTag(char c) => c < _charStat.Length && _charStat[c].isGenericTagChar;

    /// <summary>Removes white space everywhere, not only at the ends.</summary>
    public string? Trim(string? text)
    {
        if (string.IsNullOrEmpty(text)) return text;
        s_stringBuilder.Clear();
        foreach (char c in text)
        {
            if (!IsWriteSpaceChar(c)) s_stringBuilder.Append(c);
        }
        return s_stringBuilder.Length == text.Length ? text : s_stringBuilder.ToString();
    }

    /// <summary>Trims, and notes where the characters stood in the text as it was given.</summary>
    public string? TrimScan(string? text)
    {
        ClearTags();
        for (int i = 0; i < text?.Length; i++)
        {
            if (text[i] >= _charStat.Length) continue;
            ref CharStatInfo stat = ref _charStat[text[i]];
            if (stat.firstIndex == -1) stat.firstIndex = i;
            stat.lastIndex = i;
            stat.count++;
        }
        return Trim(text);
    }

    /// <summary>
    /// The first method that fits what a signature names. Without argument types that is the first of its name, whatever it takes.
    /// </summary>
    public MethodInfo? SelectMethod(
        IEnumerable<MethodInfo>? methods, string? methodName, string? returnTypeName, List<string>? argName, List<string>? tArgName)
    {
        if (methods == null || string.IsNullOrEmpty(methodName)) return null;
        Type? returnType = null;
        if (!string.IsNullOrEmpty(returnTypeName) && (returnType = ParseFullTypeName(returnTypeName)?.type) == null) return null;
        if (!TryParseAll(argName, out Type[]? arguments) || !TryParseAll(tArgName, out Type[]? genericArguments)) return null;

        foreach (MethodInfo method in methods)
        {
            if (method.Name == methodName && Close(method, genericArguments) is { } closed
                && (returnType == null || closed.ReturnType == returnType) && Takes(closed, arguments)) return closed;
        }
        return null;
    }

    /// <param name="types">Null when there are no names.</param>
    bool TryParseAll(List<string>? names, out Type[]? types)
    {
        types = null;
        if (names is not { Count: > 0 }) return true;
        var found = new Type[names.Count];
        for (int i = 0; i < found.Length; i++)
        {
            if (ParseFullTypeName(names[i]) is not { } holder) return false;
            found[i] = holder.type;
        }
        types = found;
        return true;
    }

    /// <summary>Null when the method cannot take these generic arguments, or needs some.</summary>
    static MethodInfo? Close(MethodInfo method, Type[]? genericArguments)
    {
        if (!method.IsGenericMethodDefinition) return genericArguments == null ? method : null;
        if (genericArguments == null || method.GetGenericArguments().Length != genericArguments.Length) return null;
        try
        {
            return method.MakeGenericMethod(genericArguments);
        }
        catch (ArgumentException)
        {
            return null;
        }
    }

    static bool Takes(MethodInfo method, Type[]? arguments)
    {
        if (arguments == null) return true;
        ParameterInfo[] parameters = method.GetParameters();
        if (parameters.Length != arguments.Length) return false;
        for (int i = 0; i < arguments.Length; i++)
        {
            if (parameters[i].ParameterType != arguments[i]) return false;
        }
        return true;
    }
}
