import { nameForms } from './nameForms';

/**
 * The application's own texts carry marks for what depends on who reads them: bracketed female endings, as in
 * "готов(а)", and the partner's name in a grammatical case, as in "{partner:dat}".
 */

/** As the account profile has it; anything but "female" and "male" counts as unknown. */
export type Gender = string | null | undefined;

export type GrammaticalCase = 'nom' | 'gen' | 'dat' | 'acc';

export type ReaderWording = {
  /** The reader's gender. If the text is an answer, that of the person whose answer it is. */
  gender?: Gender;
  partnerGender?: Gender;
  partnerName?: string | null;
  /** "question" for texts that address the reader, "answer" for answers and their options. */
  mode?: 'question' | 'answer';
};

/** Phrases in which the endings in brackets depend on the partner's gender, and not on the reader's. */
const partnerPhrases = [
  'он(а) должен(на)',
  'он(а) тебе уже вручил(а)',
  'каким(ой) ты хочешь видеть партнёра',
  'я оказался(ась)',
  'я бы никогда не догадался(ась)',
  'я мог(ла)',
  'я сам(а) сделал(а)',
  'я кажусь тебе особенно привлекательным(ой)',
  'я понял(а)',
  'я тайком прочитал(а)',
  'я тебя об этом попросил(а)',
  'я сам(а) в себе недооцениваю',
  'если бы ты сейчас был(а) рядом',
  'я сам(а) тебя целую',
  'чем я проснулся(ась)',
  'я был(а) одет(а)',
  'я подумал(а)',
  'я покраснел(а)',
  'что не прав(а), но ещё спорю',
].map((phrase) => new RegExp(phrase.replace(/[()]/g, '\\$&'), 'giu'));

/** The bracket is optional, since the search would otherwise take very long in a long word. */
const bracketForm = /(\p{L}+)(?:\s*\((а|на|ла|ась|лась|ой|ая|ка|одна|одной|одному|кошкой|хищницей)\))?/gu;

const irregularFemaleForms = new Map([
  ['влюблён', 'влюблена'],
  ['должен', 'должна'],
  ['подошёл', 'подошла'],
  ['ушёл', 'ушла'],
  ['вышел', 'вышла'],
  ['произнёс', 'произнесла'],
  ['один', 'одна'],
]);

/** Pronouns for the partner, as in "он (она)". While the partner's gender is unknown, they stay as they are written. */
const partnerPronoun = /(^|[^а-яё])(он|его|ему|нём|ним) \((она|её|ей|ней)\)/gi;

/** Replaces marks such as "готов(а)" and "{partner:dat}" by the words that fit the reader and the partner. */
export function genderText<Text extends string | null | undefined>(
  text: Text,
  options?: ReaderWording,
): Text extends string ? string : Text;
export function genderText(
  text: string | null | undefined,
  { gender, partnerGender, partnerName, mode }: ReaderWording = {},
): string | null | undefined {
  if (!text) return text;
  const question = mode !== 'answer';
  let result = text;
  if (result.includes('(')) {
    if (question) {
      for (const phrase of partnerPhrases) {
        result = result.replace(phrase, (found) => resolveBrackets(found, partnerGender));
      }
    }
    if (question && partnerGender) {
      result = result.replace(
        partnerPronoun,
        (_, before: string, his: string, hers: string) =>
          before + (partnerGender === 'female' ? likeFirst(his, hers) : his),
      );
    }
    result = resolveBrackets(result, gender);
  }
  if (question && gender === 'female' && partnerGender === 'female') {
    result = forTwoWomen(result);
  }
  return activityNames(result, partnerName, partnerGender);
}

const genders = ['female', 'male', undefined];

/** All forms in which people may read a text with marks, whatever their gender and that of their partner. */
export function everyWording(text: string, partnerName?: string | null): string[] {
  const read = genders.flatMap((gender) =>
    genders.map((partnerGender) => genderText(text, { gender, partnerGender, partnerName })),
  );
  return [...new Set(read)];
}

const verb = '(?:\\p{L}+(?:ли|[ая]т|[ую]т|[ие]м|тся)|есть)(?!\\p{L})';
/** Excludes "оба" before things, as in "вы увидите оба ответа": there it doesn't mean the two readers. */
const things = '(?! \\p{L}*(?:ответ|вопрос|кадр)(?:а|ов)?(?!\\p{L}))';

/** Where "оба" means the two readers: beside "вы", "мы" and their cases, or beside what people do. */
const bothReaders = [
  `((?:[Вв]ы|[Мм]ы|[ВвНн]ас|[ВвНн]ам)(?: \\p{L}+)? об)(а|оих|оим)(?!\\p{L})${things}`,
  `([Оо]б)(а|оим)(?= (?:их |не )?${verb}| в настроении| странные)`,
  `(${verb} об|готовы об|[Уу] об)(а|оих|оим)(?!\\p{L})${things}`,
].map((pattern) => new RegExp(`(^|\\P{L})${pattern}`, 'gu'));

const femaleBoth = new Map([
  ['а', 'е'],
  ['оих', 'еих'],
  ['оим', 'еим'],
]);

function forTwoWomen(text: string): string {
  return bothReaders.reduce(
    (result, pattern) =>
      result.replace(
        pattern,
        (_, before: string, start: string, ending: string) => before + start + femaleBoth.get(ending),
      ),
    text,
  );
}

function resolveBrackets(text: string, gender: Gender): string {
  return text.replace(bracketForm, (found, written: string, ending?: string) => {
    if (!ending) return found;
    if (gender !== 'female') return written;
    return likeFirst(written, femaleForm(written.toLowerCase(), ending));
  });
}

/** With a capital where the written word has one. */
function likeFirst(written: string, form: string): string {
  const first = written.charAt(0);
  return first === first.toLowerCase() ? form : form.charAt(0).toUpperCase() + form.slice(1);
}

function femaleForm(word: string, ending: string): string {
  switch (ending) {
    case 'на':
      // "согласен" and "нужен" lose their last vowel: "согласна", "нужна".
      return irregularFemaleForms.get(word) ?? word.replace(/ен$/, '') + ending;
    case 'а':
    case 'ла':
      return irregularFemaleForms.get(word) ?? word + ending;
    case 'ась':
      return word.replace(/ся$/, '') + ending;
    case 'лась':
      return word.replace(/ся$/, '').replace(/ё/g, 'е') + ending;
    case 'ой':
      return word.replace(/[ыи]м$/, ending);
    case 'ая':
      return word.replace(/[ыи]й$/, ending);
    case 'ка':
      return word.replace(/ок$/, '') + ending;
    default:
      return ending;
  }
}

/**
 * How often one text may name the partner. The application's own texts do so up to three times. A text that a phone
 * sends could do so thousands of times, and to fill in a long name everywhere would take seconds.
 */
const MOST_NAMES = 20;

/** Fills in the partner's name wherever the text leaves a place for it. */
export function activityNames(text: string, name: string | null | undefined, gender: Gender): string {
  let left = MOST_NAMES;
  return text.replace(/\{partner:(nom|gen|dat|acc)\}/g, (place, grammaticalCase: GrammaticalCase) => {
    left -= 1;
    return left < 0 ? place : activityName(name, gender, grammaticalCase);
  });
}

/** One word in Russian letters, no longer than a name can be. Behind it there may be a heart or the like. */
const russianWord = /^([А-ЯЁа-яё][а-яё]{1,40})(\s?[^\p{L}\s-].*)?$/u;
const cyrillic = /[а-яё]/i;

const partnerWord = { nom: 'партнёр', gen: 'партнёра', dat: 'партнёру', acc: 'партнёра' };

/** The partner's name in a grammatical case, or "партнёр" where the name can't be declined safely. */
export function activityName(
  name: string | null | undefined,
  gender: Gender,
  grammaticalCase: GrammaticalCase = 'nom',
): string {
  const written = name?.trim();
  if (!written) return partnerWord[grammaticalCase];
  if (grammaticalCase === 'nom') return written;
  const [, word = '', decoration = ''] = russianWord.exec(written) ?? [];
  const first = word.charAt(0);
  const forms = nameForms(first.toUpperCase() + word.slice(1), gender === 'male');
  if (forms) return first + forms[grammaticalCase].slice(1) + decoration;
  // "Alex" stays as it is.
  return cyrillic.test(written) ? partnerWord[grammaticalCase] : written;
}

const irregularInstrumentals = new Map([
  ['Павел', 'Павлом'],
  ['Пётр', 'Петром'],
  ['Петр', 'Петром'],
  ['Лев', 'Львом'],
  ['Илья', 'Ильёй'],
  ['Любовь', 'Любовью'],
  ['Нинель', 'Нинелью'],
  ['Ассоль', 'Ассолью'],
  ['Рахиль', 'Рахилью'],
]);

const russianName = /^[А-ЯЁ][а-яё]+$/;
const finalConsonant = /[бвгджзклмнпрстфхцчшщ]$/;

/** "С кем?": the first name in the instrumental case. */
export function instrumentalName(name: string): string {
  const written = name.trim();
  if (!russianName.test(written)) return written;
  const irregular = irregularInstrumentals.get(written);
  if (irregular) return irregular;
  const stem = written.slice(0, -1);
  if (/([жчшщц]а|я)$/.test(written)) return `${stem}ей`;
  if (written.endsWith('а')) return `${stem}ой`;
  if (written.endsWith('ый')) return `${stem.slice(0, -1)}ым`;
  if (/[йь]$/.test(written)) return `${stem}ем`;
  return finalConsonant.test(written) ? `${written}ом` : written;
}
