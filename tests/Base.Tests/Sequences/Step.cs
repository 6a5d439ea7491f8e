/// <summary>Something that is done to an item: at once, or during the next callback of another item.</summary>
readonly record struct Step(string Action, int Item, int? During)
{
    public override string ToString() => During is { } other ? $"during the next callback of {other}: {Action} {Item}" : $"{Action} {Item}";
}
