namespace Morvek.Localization;

/// <summary>Bit (value - 1) of a language mask stands for the language. The names stand in files, preferences and paths.</summary>
public enum Language
{
    NotSet = 0,
    zh = 1,
    zh_CN = 2,
    zh_TW = 3,
    zh_HK = 4,
    zh_SG = 5,
    zh_MO = 6,
    zh_Hans = 7,
    zh_Hant = 8,
    en = 9,
    fr = 10,
    th = 11,
    ru = 12,
    vi = 13,
    ja = 14,
    ko = 15,
    id = 16,
    ca = 17,
    pt = 18,
    es = 19,
    it = 20,
    de = 21,
    hi = 22,
}
