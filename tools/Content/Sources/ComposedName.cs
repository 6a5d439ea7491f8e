using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;

namespace Content;

/// <summary>
/// Some systems write an "ü" in the name of a file as "u" and a mark, others as one letter. Here it is always one letter. The platform's own function for this
/// does nothing in programs that are independent of the machine's language data, as these are.
/// </summary>
static class ComposedName
{
    const char FirstMark = '\u0300', LastMark = '\u036F';

    /// <summary>By letter and mark. A letter that is not here keeps its mark: it is found by a name that is written in the same way.</summary>
    static readonly Dictionary<(char Letter, char Mark), char> s_letters = new (char Mark, string Pairs)[]
    {
        ('\u0300', "AÀEÈIÌOÒUÙaàeèiìoòuùÜǛüǜ"),
        ('\u0301', "AÁEÉIÍOÓUÚYÝCĆLĹNŃRŔSŚZŹaáeéiíoóuúyýcćlĺnńrŕsśzźÜǗüǘ"),
        ('\u0302', "AÂEÊIÎOÔUÛCĈGĜHĤJĴSŜWŴYŶaâeêiîoôuûcĉgĝhĥjĵsŝwŵyŷ"),
        ('\u0303', "AÃNÑOÕIĨUŨaãnñoõiĩuũ"),
        ('\u0304', "AĀEĒIĪOŌUŪaāeēiīoōuūÜǕüǖ"),
        ('\u0306', "AĂEĔGĞIĬOŎUŬaăeĕgğiĭoŏuŭИЙий"),
        ('\u0307', "CĊEĖGĠIİZŻcċeėgġzż"),
        ('\u0308', "AÄEËIÏOÖUÜYŸaäeëiïoöuüyÿЕЁеё"),
        ('\u030A', "AÅUŮaåuů"),
        ('\u030B', "OŐUŰoőuű"),
        ('\u030C', "AǍCČDĎEĚIǏNŇOǑRŘSŠTŤUǓZŽaǎcčdďeěiǐnňoǒrřsštťuǔzžÜǙüǚ"),
        ('\u0327', "CÇGĢKĶLĻNŅRŖSŞTŢcçgģkķlļnņrŗsştţ"),
        ('\u0328', "AĄEĘIĮUŲaąeęiįuų"),
    }.SelectMany(static row => row.Pairs.Chunk(2).Select(pair => (Key: (pair[0], row.Mark), pair[1]))).ToDictionary();

    internal static string Of(string name)
    {
        if (!name.AsSpan().ContainsAnyInRange(FirstMark, LastMark)) return name;
        var composed = new StringBuilder(name.Length);
        foreach (char letter in name)
        {
            if (composed.Length > 0 && s_letters.TryGetValue((composed[^1], letter), out char whole)) composed[^1] = whole;
            else composed.Append(letter);
        }
        return composed.ToString();
    }
}
