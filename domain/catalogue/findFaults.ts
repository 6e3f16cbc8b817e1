/*
 * Goes through a catalogue and returns its faults as lines of the form "id: fault"; an empty array
 * means that no rule was broken. One `report` closure is handed down to the helpers, which add to
 * the same array instead of throwing, so a single run shows the faults together. Rules that span
 * several entries, such as repeated ids, are checked on whole lists, while prompts, formats and
 * options are checked one entry at a time. The map from materials to collections has to be
 * complete before the materials are gone through, because they are compared with it.
 */
import { genderText } from '@/domain/language/wording';
import type { CatalogueData, CatalogueMaterial, GuessCollection } from './types';

/**
 * A linter for the catalogue. It reads all of it as a strict editor and names every entry that would break a rule which the
 * application relies on. It runs with the tests.
 */
export function findFaults(data: CatalogueData): string[] {
  const faults: string[] = [];
  const report = (id: string, fault: string) => faults.push(`${id}: ${fault}`);

  const retired = data.retiredMaterials ?? [];
  // Retired entries count here too, so a new material or collection can't reuse the id of a
  // retired one.
  const collections = [...data.collections, ...(data.retiredCollections ?? [])];
  reportRepeated([...data.materials, ...retired], (material) => material.id, report, 'this id is taken');
  reportRepeated(collections, (collection) => collection.id, report, 'this id is taken');

  const home = new Map<string, string>();
  for (const { id, materialIds } of data.collections) {
    for (const materialId of materialIds) {
      // The map keeps the latest collection. For a material listed in A, B and C this gives two
      // reports: A with B, then B with C.
      const other = home.get(materialId);
      if (other) report(materialId, `stands in "${other}" and in "${id}"; an activity has one collection`);
      home.set(materialId, id);
    }
  }
  const adultCollections = new Set(
    data.collections.filter(({ adult }) => adult === true).map((collection) => collection.id),
  );
  for (const material of data.materials) {
    const collection = home.get(material.id);
    if (!collection) report(material.id, 'stands in no collection, so nobody will ever see it');
    else if (material.adult !== adultCollections.has(collection)) {
      // The comparison is strict on both sides: a collection is adult only if its field is exactly
      // true, and a material that leaves `adult` out differs from both true and false.
      report(material.id, `"adult" must be the same as that of its collection "${collection}"`);
    }
    checkMaterial(material, report);
  }
  for (const material of retired) {
    checkPrompt(material, report);
    // A retired material without this field gets the made-up id "(none)", so the omission is
    // reported like an unknown collection.
    for (const id of material.retiredCollectionIds ?? ['(none)']) {
      if (!collections.some((collection) => collection.id === id)) {
        report(material.id, `belonged to the collection "${id}", which doesn't exist`);
      }
    }
  }

  // Two materials may not have the same text, apart from steps of role plays, stories and rules, which share texts on
  // purpose.
  reportRepeated(
    data.materials.filter((material) => material.cards?.length !== 1 || material.format === 'scenario'),
    (material) => wordsOf(material.prompt),
    report,
    'says the same',
  );
  // Dated materials without a title share the empty key, so from the second on they are reported
  // here as well as for the missing title.
  reportRepeated(
    data.materials.filter((material) => material.date),
    (material) => material.title ?? '',
    report,
    'has the same title; a wish for a date is matched by it',
  );

  for (const { id, title, description } of data.collections) {
    if (!title) report(id, 'has no title');
    // Both limits are inclusive: 76 and 204 pass, 75 and 205 don't.
    if (description.length < 76 || description.length > 204) {
      report(id, `the description has ${description.length} characters; 76 to 204 fit`);
    }
  }
  for (const collection of data.guessCollections ?? []) checkGuessCollection(collection, report);
  return faults;
}

/** The words of a text, by which two texts are compared: marks, endings in brackets and "ё" for "е" don't count. */
const wordsOf = (text: string): string =>
  (
    text
      .toLowerCase()
      .replace(/ё/g, 'е')
      .replace(/\([^()]*\)/g, '')
      .match(/\p{L}+|\d+/gu) ?? []
  ).join(' ');

type Report = (id: string, fault: string) => void;

function reportRepeated<T extends { id: string }>(
  items: T[],
  keyOf: (item: T) => string,
  report: Report,
  fault: string,
): void {
  // Keeps the first holder of each key and never replaces it. If a, b and c share a key, b and c
  // are both reported against a.
  const seen = new Map<string, string>();
  for (const item of items) {
    const first = seen.get(keyOf(item));
    if (first !== undefined) report(item.id, `${fault} as "${first}"`);
    else seen.set(keyOf(item), item.id);
  }
}

function checkMaterial(material: CatalogueMaterial, report: Report): void {
  const { id, format, interaction, options, answerSuggestions, cards, date } = material;
  const oneWay = interaction === 'one-way';
  const question = format !== 'scenario' && !date;
  const fault = (text: string) => report(id, text);

  checkPrompt(material, report);
  // The length counts too, from 10 to 44 characters, and G is the one capital that passes.
  if (!/^[a-zG0-9-]{10,44}$/.test(id)) fault('an id has Latin letters, digits and hyphens');
  if (oneWay && (!question || !['text', 'photo', 'voice'].includes(format))) {
    fault('only a question answered by text, photo or voice can go one way (">")');
  }
  if (format === 'photo' && !oneWay) fault('a photo is always sent to the partner: write "photo>"');

  // Fails in both directions: a choice without options, and options on another format. An empty
  // list counts as present here and fails the check of its length below.
  if ((format === 'choice') !== (options !== undefined)) fault('options belong to "choice", and to it alone');
  for (const list of [options, answerSuggestions]) {
    if (!list) continue;
    // Answers are compared exactly, so two that differ in case or spacing count as different.
    if (list.length < 2 || new Set(list).size < list.length) fault('needs two or more different answers');
    if (list.some((text) => !text || text.length > 55)) fault('an answer has 1 to 55 characters');
  }
  if (answerSuggestions && (format !== 'text' || oneWay)) fault('only a text for both takes suggestions');
  if (options?.some((text) => /[{(]/.test(text))) fault('options are read by both: no brackets in them');

  if ((material.photoCaption || material.drawing) && format !== 'photo') {
    fault('"+caption" and "+drawing" belong to "photo>"');
  }
  // One-way materials are limited to text, photo and voice above, so ruling out text leaves the
  // two formats that the message names.
  if (material.textAlternative && !(oneWay && format !== 'text')) {
    fault('"+text" belongs to "photo>" and "voice>"');
  }

  // Zero minutes count as missing, and so does an empty list of steps.
  if (format === 'scenario' && !(material.minutes && cards?.length)) fault('needs minutes and steps');
  if ((date || format === 'scenario') && !material.title) fault('needs a title');
  if (date && /[{(]/.test(material.title ?? '')) fault('a title is read by both: no brackets in it');
  if ((material.previewDescription?.length ?? 0) > 110) {
    fault(`the preview has ${material.previewDescription?.length} characters; 110 fit on a card`);
  }
  // Without cards both sides are 0, so materials that have no steps pass.
  if (new Set(cards?.map((card) => card.id)).size !== (cards?.length ?? 0)) fault('two steps share an id');
  if (cards?.some((card) => !card.prompt.trim())) fault('a step says nothing');
  const { article } = material;
  if (article) {
    // Takes the values of each step whatever their keys are. They all have to be strings, since
    // `trim` is called on them.
    const texts = [article.intro, ...article.preparation, ...article.steps.flatMap(Object.values)];
    if (texts.some((text) => !text.trim())) fault('the article has an empty line');
  }
}

function checkPrompt({ id, prompt }: { id: string; prompt: string }, report: Report): void {
  if (prompt.length < 21 || prompt.length > 392) {
    report(id, `the text has ${prompt.length} characters; 21 to 392 fit on a card`);
  }
  if (/ {2}|^\s|\s$|\s[,.?!]|["`]/.test(prompt)) {
    report(id, 'has a double space, a space before a mark, or straight quotes; write «…»');
  }
  // The closing brace is optional in the pattern, so that an unclosed "{partner:nom" is caught too
  // and then fails the exact test.
  for (const [placeholder] of prompt.matchAll(/\{[^}]*\}?/g)) {
    if (!/^\{partner:(nom|gen|dat|acc)\}$/.test(placeholder)) {
      report(id, `${placeholder} is no placeholder; there are {partner:nom}, :gen, :dat and :acc`);
    }
  }
  // An ending counts only if its bracket follows the word directly. In "рад(а)" the word is "рад"
  // and the ending "а"; in "рад (а)" there is none, and the word is skipped.
  for (const [written, word = '', ending] of prompt.matchAll(/(\p{L}+)(?:\(([^)]*)\))?/gu)) {
    if (ending === undefined) continue;
    // Asks the application's own wording function for the feminine reading. If the text comes back
    // unchanged, the bracket would stay visible.
    const read = genderText(written, { gender: 'female', mode: 'answer' });
    if (read === written) {
      report(id, `«${written}»: this ending isn't known, readers would see the bracket`);
    } else if (word.includes('ё') && read === word + ending) {
      // Such as "нашёла".
      report(id, `«${written}» would come out wrong for a woman; take another word`);
    }
  }
}

function checkGuessCollection({ id, situations }: GuessCollection, report: Report): void {
  if (situations.length < 10) report(id, `has ${situations.length} situations; a game takes ten`);
  // Ids and texts of situations are compared within this collection, not with those of other
  // collections.
  reportRepeated(situations, (situation) => situation.id, report, 'this id is taken');
  reportRepeated(situations, (situation) => wordsOf(situation.prompt), report, 'says the same');
  for (const { id: situation, prompt, options, discussion } of situations) {
    if (!prompt || !discussion)
      report(situation, 'needs a situation and, at the end, a line to talk it over');
    if (options.length < 2 || options.length > 4 || new Set(options).size < options.length) {
      report(situation, 'needs two to four different options');
    }
    if (options.some((option) => !option || option.length > 70)) {
      report(situation, 'an option has 1 to 70 characters');
    }
  }
}
