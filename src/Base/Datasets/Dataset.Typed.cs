using System;

namespace Morvek.Base;

partial class Dataset
{
    public T? Get<T>(string? name) => throw new NotImplementedException();
    public T? Get<T>(int index) => throw new NotImplementedException();
    /// <summary>Leaves the caller's value alone when there is no entry.</summary>
    public bool Get<T>(string? name, ref T? value) => throw new NotImplementedException();
    /// <inheritdoc cref="Get{T}(string,ref T)"/>
    public bool Get<T>(int index, ref T? value) => throw new NotImplementedException();
    public bool TryGetValue<T>(string? name, out T? value) => throw new NotImplementedException();
    public bool TryGetValue<T>(int index, out T? value) => throw new NotImplementedException();
    public bool TryGetValue<T>(string? name, out T? value, T? defaultValue) => throw new NotImplementedException();
    public bool TryGetValue<T>(int index, out T? value, T? defaultValue) => throw new NotImplementedException();
    public SafeValue<T?> TryGet<T>(string? name) => throw new NotImplementedException();
    public SafeValue<T?> TryGet<T>(int index) => throw new NotImplementedException();
    /// <summary>Whether the entry was stored as exactly a T.</summary>
    public bool Contains<T>(string? name) => throw new NotImplementedException();
    public bool Contains<T>(int index) => throw new NotImplementedException();

    public bool Set<T>(string? name, T? value) => throw new NotImplementedException();
    public bool Set<T>(int index, T? value) => throw new NotImplementedException();
    public Dataset Add<T>(T? value) => throw new NotImplementedException();
    public Dataset Add<T>(string? name, T? value) => throw new NotImplementedException();
}
