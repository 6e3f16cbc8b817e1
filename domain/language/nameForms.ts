/**
 * The forms of a name in the genitive, dative and accusative. People have the names by which their partner calls them,
 * such as Джек or Солнышко, and no rule fits them all. So only names whose forms are certain have any, and where
 * another name would need one, texts say «партнёр».
 */
export type ObliqueForms = { gen: string; dat: string; acc: string };

const listed = (names: string) => new Set(names.trim().split(/\s+/));

/** Each name with its genitive and dative, and with its accusative where that differs from the genitive. */
const irregular = new Map(
  `
  Павел Павла Павлу
  Пётр Петра Петру
  Петр Петра Петру
  Лев Льва Льву
  Любовь Любови Любови Любовь
  Нинель Нинели Нинели Нинель
  Ассоль Ассоли Ассоли Ассоль
  Аглая Аглаи Аглае Аглаю
  Заяц Зайца Зайцу
  Пёс Пса Псу
  Пес Пса Псу
  Бобёр Бобра Бобру
  Орёл Орла Орлу
  Орел Орла Орлу
  Воробей Воробья Воробью
  Соловей Соловья Соловью
  Муравей Муравья Муравью
  Ветер Ветра Ветру
  Жених Жениха Жениху
  Огонь Огня Огню
  Огонек Огонька Огоньку
  Мотылек Мотылька Мотыльку
  Василек Василька Васильку
  Санек Санька Саньку
  `
    .trim()
    .split('\n')
    .map((line) => line.trim().split(' '))
    .map(([name = '', gen = '', dat = '', acc = gen]) => [name, { gen, dat, acc }]),
);

/** Regular masculine nouns that serve as pet names. Women have them as well, so the person's gender doesn't matter. */
const nouns = listed(`
  Ангел Барс Барсук Бегемот Бобр Босс Волк Герой Гном Голубь Гусь Дед Динозавр Дракон Енот Жираф Жук Зверь Кит Князь Король
  Кот Крот Лебедь Лис Лось Медведь Месяц Олень Пельмень Пингвин Пират Принц Пупс Рыцарь Слон Тигр Тюлень Феникс Хомяк Царь
  Человек Шеф Эльф
`);

/**
 * Men's names that are declined regularly. They are listed because their letters don't tell: "Артём" becomes "Артёма",
 * but "Орёл" becomes "Орла".
 */
const mensNames = listed(`
  Аарон Агафон Антон Армен Арсен Артем Артём Ахмед Виктор Всеволод Гамлет Гектор Глеб Димон Джон Егор Ефрем Карен Леон Мирон Олег
  Платон Прохор Родион Рубен Семен Семён Симеон Спиридон Сурен Тихон Том Федор Фёдор Харитон Яков
  Авдей Алексей Андрей Евсей Елисей Еремей Матвей Моисей Сергей Тимофей Фадей Николай Ермолай
  Аверкий Акакий Анатолий Антоний Аркадий Арсений Валерий Василий Виталий Геннадий Георгий Григорий Дмитрий Евгений Игнатий Иннокентий
  Лаврентий Леонтий Макарий Порфирий Савелий Терентий Юлий Юрий
  Даниэль Игорь Камиль Лазарь Наиль Равиль Рафаэль Шамиль Эмиль
`);

const unchanged = listed(`
  Айгерим Айгуль Астрид Жаклин Изабель Ингрид Ирен Кармен Катрин Кэтрин Лейсан Маргарет Мишель Николь Элизабет Эстель
  Андре Антонио Дюма Золя Лео Марко Отто Пабло Рене Ромео Хосе
`);

const vowel = '[аеёиоуыэюя]';
const consonant = '[бвгджзйклмнпрстфхцчшщ]';

/**
 * Endings of names, for men and women alike, and what each becomes in the genitive, dative and accusative. The first
 * that fits decides.
 */
const endings = (
  [
    // Adjectives. "Рая" and "Зая" are none.
    ['([жшчщ])ий', '$1его', '$1ему', '$1его'],
    ['(?:([кх])ий|ый)', '$1ого', '$1ому', '$1ого'],
    ['(^Больш|^Дорог|^Золот|^Мал|^Молод|^Родн|^Сед|^Смешн|^Чуж)ой', '$1ого', '$1ому', '$1ого'],
    ['(^Больш|^Чуж)ая', '$1ой', '$1ой', '$1ую'],
    [`(${vowel}.*[жшчщ])ая`, '$1ей', '$1ей', '$1ую'],
    [`(${vowel}.*${consonant})ая`, '$1ой', '$1ой', '$1ую'],
    [`(${vowel}.*${consonant})яя`, '$1ей', '$1ей', '$1юю'],
    // Neuter nouns.
    ['([шч]к|^Чуд|^Золот)о', '$1а', '$1у', '$1о'],
    ['(ц|^Чудов?ищ|^Сокровищ)е', '$1а', '$1у', '$1е'],
    ['ье', 'ья', 'ью', 'ье'],
    // Masculine nouns. Most lose their last vowel.
    [`(${vowel})ец`, '$1йца', '$1йцу', '$1йца'],
    [`(${vowel}л)ец`, '$1ьца', '$1ьцу', '$1ьца'],
    [`(${vowel}${consonant})ец`, '$1ца', '$1цу', '$1ца'],
    [`(${consonant})ёк`, '$1ька', '$1ьку', '$1ька'],
    [`(${vowel}[жшч])ек`, '$1ка', '$1ку', '$1ка'],
    [`([еёо]н|${vowel}.*[жшч]|^Голуб|^Колоб|^Сын|^Цвет)ок`, '$1ка', '$1ку', '$1ка'],
    ['(ик|ыш|[иы]ч)', '$1а', '$1у', '$1а'],
    // Feminine nouns.
    ['(..[ое]ст|^Жизн|^Мыш|^Ноч|^Рыс)ь', '$1и', '$1и', '$1ь'],
    ['ия', 'ии', 'ии', 'ию'],
    [`(${vowel}.*)я`, '$1и', '$1е', '$1ю'],
    ['([гкхжчшщ])а', '$1и', '$1е', '$1у'],
    [`(${consonant})а`, '$1ы', '$1е', '$1у'],
  ] as const
).map(([ending, ...forms]) => ({ ending: new RegExp(`${ending}$`, 'i'), forms }));

/**
 * Men's names that only get an ending, such as "Иван", "Марк" and "Майк". Those with "е", "ё" or "о" before the last
 * consonant aren't among them: this vowel may disappear, as in "Орёл".
 */
const steady = new RegExp(`(?:[аиуыэюя]|${consonant})[бвгджзклмнпрстфхцчшщ]$`);
/**
 * Names that aren't declined as their ending suggests, such as the surname "Петрова", and "Пламя". They get no forms.
 */
const deceptive = /^(?!Королева)..+(?:[оеё]ва|кина)$|..[ыи]х$|(?:м|^Дит|^Мо|^Тво)я$/;
/** Foreign names that are the same in every case, such as "Энди", "Вики", "Лулу" and "Франсуа", but not "Ушки". */
const foreign = new RegExp(`(?:[^к]|[аеикоу]к)и$|[уюэ]$|${vowel}а$`);

/**
 * @param name one word in Russian letters, the first of them a capital
 * @param isMan whether this is known to be a man. "Алекс" may also be a woman, whose name is the same in every case.
 */
export function nameForms(name: string, isMan: boolean): ObliqueForms | undefined {
  const known = irregular.get(name);
  if (known) return known;
  if (unchanged.has(name) || foreign.test(name)) return { gen: name, dat: name, acc: name };
  if (nouns.has(name)) return masculine(name);
  if (mensNames.has(name)) return isMan ? masculine(name) : undefined;

  if (deceptive.test(name)) return undefined;
  const found = endings.find(({ ending }) => ending.test(name));
  if (found) {
    const [gen, dat, acc] = found.forms.map((form) => name.replace(found.ending, form));
    return { gen, dat, acc } as ObliqueForms;
  }
  return isMan && steady.test(name) ? masculine(name) : undefined;
}

function masculine(name: string): ObliqueForms {
  const soft = /[йь]$/.test(name);
  const stem = soft ? name.slice(0, -1) : name;
  const gen = stem + (soft ? 'я' : 'а');
  return { gen, dat: stem + (soft ? 'ю' : 'у'), acc: gen };
}
