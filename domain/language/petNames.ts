/**
 * People are called here as their partner calls them, and "Любимый", "Солнышко" or "Зайчонок" are no first names: by the
 * rules for those they would become "Любимыя" and "Зайчонока".
 */
export type ObliqueForms = { gen: string; dat: string; acc: string };

const vowel = '[аеёиоуыэюя]';
const consonant = '[бвгджзклмнпрстфхцчшщ]';

/** How a pet name ends, and what its ending becomes in each case. The first that fits decides. */
const endings = (
  [
    // Adjectives. "Юрий", "Георгий", "Рой" and "Рая" are none.
    ['([жшчщ])ий', '$1его', '$1ему', '$1его'],
    ['(?:([кх])ий|ый)', '$1ого', '$1ому', '$1ого'],
    [`(${vowel}.*[вгджзкмнтш])ой`, '$1ого', '$1ому', '$1ого'],
    [`(${vowel}.*[жшчщ])ая`, '$1ей', '$1ей', '$1ую'],
    [`(${vowel}.*${consonant})ая`, '$1ой', '$1ой', '$1ую'],
    [`(${vowel}.*${consonant})яя`, '$1ей', '$1ей', '$1юю'],
    // Neuter nouns. "Отто" and "Марко" are none.
    ['([шч]к|^Чуд|^Золот)о', '$1а', '$1у', '$1о'],
    ['це', 'ца', 'цу', 'це'],
    ['ье', 'ья', 'ью', 'ье'],
    // Masculine nouns, by which a woman may be called as well. Most lose their last vowel.
    ['яц', 'йца', 'йцу', 'йца'],
    [`(${vowel})ец`, '$1йца', '$1йцу', '$1йца'],
    [`(${consonant}{2}ец)`, '$1а', '$1у', '$1а'],
    ['ец', 'ца', 'цу', 'ца'],
    ['ёк', 'ька', 'ьку', 'ька'],
    ['([жшчщ])ек', '$1ка', '$1ку', '$1ка'],
    [`(${vowel}.*[бгджзлмнтчш])ок`, '$1ка', '$1ку', '$1ка'],
    ['(ик|ыш)', '$1а', '$1у', '$1а'],
    ['(^(?:Ангел|Енот|Кот|Пупс|Тигр|Хомяк))', '$1а', '$1у', '$1а'],
    ['(^(?:Голуб|Гус|Корол|Лебед|Лос|Медвед|Олен))ь', '$1я', '$1ю', '$1я'],
    // Feminine nouns. "Николь" and "Айгуль" are none.
    ['(ст|зн|ыс|[вфжшчщ])ь', '$1и', '$1и', '$1ь'],
  ] as const
).map(([ending, ...forms]) => ({ ending: new RegExp(`${ending}$`, 'i'), forms }));

/** The forms of a name that is a pet name by its ending. None for any other. */
export function petNameForms(name: string): ObliqueForms | undefined {
  const found = name === 'Аглая' ? undefined : endings.find(({ ending }) => ending.test(name));
  if (!found) return undefined;
  const [gen, dat, acc] = found.forms.map((form) => name.replace(found.ending, form));
  return { gen, dat, acc } as ObliqueForms;
}
