/*
 * Measures how the processor time of functions that read text or lists from another phone grows
 * with the size of their input, and fails when it grows too steeply. Hostile texts are first cut
 * to two lengths and passed through `text`, then each function in `works` runs over every one of
 * them. The cases in `lists` do the same with long lists instead of long texts. Both go through
 * `growth`, which compares a full-size input with a sixteenth of it and whose result must not
 * exceed `LIMIT`. The data is built before the clock starts, so only the work itself counts.
 */
import { inferQuestionCategory } from '@/domain/activities/questionCategories';
import { LONGEST_TEXT } from '@/domain/base/common';
import { referencesIn } from '@/domain/base/remoteMedia';
import { isDrawable } from '@/domain/base/strokes';
import { keepTogether } from '@/domain/language/lineBreaks';
import { activityName, activityNames, genderText, instrumentalName } from '@/domain/language/wording';
import { findLinks, imageURI, linkHost, linkURL, notePhotoURI } from '@/domain/links/linkPreview';
import { decodeText } from '@/domain/links/pageMarkup';
import type { Note, NoteNode } from '@/domain/records/notes';
import { categoryKey, wishAuthorName } from '@/domain/space/wishes';
import { textActivityTopics } from '@/features/activities/browse/browseTopics';
import { shownHost } from '@/features/space/links/shownHost';
import { drawingSvg } from '@/media/drawing/drawingSvg';
import { isHeavy } from '@/server/functions/ai/badDays';
import { writeFromTemplates } from '@/server/functions/ai/templateWriter';
import { simplified } from '@/server/functions/ai/understoodTexts';
import { moved } from '@/server/functions/pairs/people/belongings';
import { newSharedState } from '@/server/functions/pairs/state/sharedState';
import type { StoreAction } from '@/store/actions';
import { withoutOpenCalls } from '@/store/dialogue/invitations';
import { quoteMessage, systemQuoteTitle } from '@/store/dialogue/messageQuotes';
import { projectMoodMessage } from '@/store/dialogue/moodMessages';
import { shortNotice } from '@/store/dialogue/shortNotices';
import { foundBy, searchedWords, visibleChatMessages } from '@/store/dialogue/visibleMessages';
import { normalizeAliasWords } from '@/store/games/ownAliasWords';
import { textProfile } from '@/store/moods/textProfile';
import { inLinesOf, mergeNotes, noteBase, noteVersion } from '@/store/notes/mergeNotes';
import { normalizeNote, noteShareText } from '@/store/notes/noteOperations';
import { sharedNoteExcerpt, sharedNoteSnapshot } from '@/store/notes/sharedNotes';
import { reducer } from '@/store/reducer';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { countLines, wholeWordFont } from '@/ui/activity/cardText';
import { splitAmounts } from '@/ui/kit/amounts';
import { storeAction } from './actionShapes';
import { readJson } from './json';
import { text } from './shapes';

/**
 * One message must not stop the partner's phone, nor the server for everybody. So whatever runs over what another phone has
 * sent takes at most some three times as long for twice the length. Whoever writes such a function adds it here.
 */
const TWICE = 3;
/** The time for the longest text is compared with the time for a sixteenth of it. */
const SHARE = 16;
/**
 * The length doubles log2(16) = 4 times between the short and the long input, so the limit is 3 to
 * the power of 4, which is 81. Work in proportion to the length comes to about 16 and passes,
 * while work that grows with its square comes to about 256 and fails.
 */
const LIMIT = TWICE ** Math.log2(SHARE);
/**
 * In milliseconds. Work that is quicker than this with the longest text stops nobody, and its time would only tell what
 * else the machine is doing.
 */
const NOTICED = 100;

/** The time of the processor in milliseconds, since the machine may be busy with other things. */
function timeOf(work: () => unknown): number {
  // `cpuUsage` counts microseconds, and given an earlier reading it returns the difference. The
  // work has to be synchronous: a promise that it returned would not be awaited, so its later time
  // would be missed.
  const start = process.cpuUsage();
  work();
  const { user, system } = process.cpuUsage(start);
  return (user + system) / 1000;
}

/** How many times as long the work takes with the longest text, at the best of some attempts. */
function growth(short: () => unknown, long: () => unknown): number {
  // One quick run of the long input settles the matter as 0, which passes under any limit. The
  // short input isn't run at all then.
  if (timeOf(long) < NOTICED) return 0;
  // The first of these runs are slow, since memory of the long run is still being cleaned up.
  const least = Math.min(...Array.from({ length: 10 }, () => timeOf(short)));
  // Starting at infinity lets the loop begin, and the first measured round replaces it.
  let times = Number.POSITIVE_INFINITY;
  // Noise can only make a run look slower, so one good round is enough and ends the loop. With a
  // least short time of 5 ms, a long run of 450 ms gives 90 and is tried again; if the next takes
  // 400 ms, the result is 80 and the loop stops. Only work that stays above 81 in all five rounds
  // fails.
  for (let round = 0; round < 5 && times > LIMIT; round += 1) {
    const time = timeOf(long);
    times = time < NOTICED ? 0 : Math.min(times, time / least);
  }
  return times;
}

// --- Texts

const distinct = Array.from({ length: LONGEST_TEXT }, (_, place) => 0x4e00 + ((place * 7919) % 20_000));
/**
 * Each entry repeats a pattern so often that it reaches at least `LONGEST_TEXT`; `letIn` cuts it
 * to size afterwards. The name of an entry appears in the failure message. A new pattern belongs
 * here if it could make a function start over at many places of a text.
 */
const hostile: Record<string, string> = {
  'brackets behind a link': `https://a.example/x${')'.repeat(LONGEST_TEXT)}`,
  'brackets that open': `www.a.example/${'([{'.repeat(LONGEST_TEXT)}`,
  'a host without end': `https://${String.fromCharCode(...distinct)}`,
  'a decoded host': `https://xn--${'ready'.repeat(LONGEST_TEXT)}.xn--p1ai/`,
  links: 'https://a.example/) http://- '.repeat(LONGEST_TEXT),
  accents: `а${'\u0316\u0301'.repeat(LONGEST_TEXT)}`,
  'accents here and there': `а${'\u0316\u0301'.repeat(5)}`.repeat(LONGEST_TEXT),
  'words that lean': 'друг в и 1 '.repeat(LONGEST_TEXT),
  'forms in brackets': 'готов(а) вы оба ('.repeat(LONGEST_TEXT),
  'one word': 'а'.repeat(LONGEST_TEXT),
  spaces: `а${' '.repeat(LONGEST_TEXT)}я`,
  lines: 'я\n\n'.repeat(LONGEST_TEXT),
  markup: '<а &#1;"«'.repeat(LONGEST_TEXT),
  amounts: '+1 искр 1 '.repeat(LONGEST_TEXT),
  'addresses of files': 'brenta-file:remote/../%2f..'.repeat(LONGEST_TEXT),
  'a path': `#30302E|M 0 0${' L 1 1'.repeat(LONGEST_TEXT)}`,
  marks: '\\"{[,'.repeat(LONGEST_TEXT),
  'places for names': '{partner:gen}'.repeat(LONGEST_TEXT),
};

/**
 * All works and lists build on this one state. A function that changed it in place would alter
 * what later measurements run on.
 */
const state = pairState();
/**
 * The id is the same for each note, so `mergeNotes` below gets three versions of one note and not
 * three different notes.
 */
const note = (written: string): Note => ({ id: 'n', title: 'Список', text: written, color: '' });
const told = (written: string) => chatMessage({ from: 'system', text: written });
const mood = { kind: 'mood', key: 'k', updatedAt: 0, revision: 1 } as const;
const order = { count: 10, adult: false, outings: false, earlier: [] };
const interests = { directionPolicy: { reason: 'today', allowed: ['talk'] } } as never;

/**
 * The keys become the names of the tests. Functions that take just the text are listed as they
 * are; the others are wrapped to supply their remaining arguments.
 */
const works: Record<string, (written: string) => unknown> = {
  // On its way in
  storeAction: (written) => storeAction({ type: 'MESSAGE', message: chatMessage({ text: written }) }),
  // `readJson` expects JSON, so the text is packed into a list and written out first. Its brackets
  // and commas then stand inside quotes, where they count neither as depth nor as values: even the
  // text of marks reaches depth 1 and is not refused.
  readJson: (written) => readJson(JSON.stringify([written])),
  referencesIn,
  isDrawable,
  // Links
  findLinks: (written) => [...findLinks(written)],
  linkURL,
  linkHost,
  shownHost,
  imageURI,
  notePhotoURI,
  decodeText,
  // Wording
  keepTogether,
  genderText: (written) => genderText(written, { gender: 'female', partnerGender: 'female' }),
  // Names have at most 500 letters.
  activityNames: (written) => activityNames(written, `А${'о'.repeat(written.length / 101)}`, 'male'),
  activityName: (written) => activityName(written.slice(0, 500), 'male', 'gen'),
  instrumentalName: (written) => instrumentalName(written.slice(0, 500)),
  inferQuestionCategory: (written) => inferQuestionCategory(written),
  textActivityTopics,
  textProfile,
  splitAmounts,
  wholeWordFont: (written) => wholeWordFont(written, 20, 200),
  countLines: (written) => countLines(written, 'lora', 20, 200),
  // The dialogue
  searchedWords: (written) => searchedWords(chatMessage({ text: written })),
  // The query grows together with the message, up to 10,000 characters. None of the hostile texts
  // contains an exclamation mark, so the query is never simply the beginning of the message.
  foundBy: (written) => foundBy(state, `${written.slice(0, 9999)}!`)(chatMessage({ text: written })),
  visibleChatMessages: (written) => visibleChatMessages({ ...state, messages: [told(written)] }),
  'foundBy, a question': (written) =>
    foundBy(state, 'енот')(chatMessage({ from: 'system', text: written, scenarioSessionId: 's' })),
  quoteMessage: (written) => quoteMessage(state, chatMessage({ text: written })),
  systemQuoteTitle: (written) => systemQuoteTitle(state, told(written)),
  shortNotice: (written) => shortNotice(state, told(written)),
  // None of the hostile texts contains a closing quotation mark, so the one put in front stays
  // open to the end.
  projectMoodMessage: (written) => projectMoodMessage({ ...told(`«${written}`), systemEvent: mood }),
  drawingSvg: (written) => drawingSvg([written]),
  // Notes, wishes and words
  normalizeNote: (written) => normalizeNote(note(written)),
  noteShareText: (written) => noteShareText(note(written)),
  sharedNoteExcerpt: (written) => sharedNoteExcerpt(sharedNoteSnapshot(note(written))),
  // One version adds a letter at the end and the other at the start. Both therefore differ from
  // the base and from each other, and no comparison for equality can cut the merge short.
  mergeNotes: (written) =>
    mergeNotes(noteBase(note(written)), noteVersion(note(`${written}я`)), noteVersion(note(`я${written}`))),
  categoryKey,
  wishAuthorName: (written) => wishAuthorName(state, { subtitle: `Добавлено: ${written}` }),
  // Splitting yields an empty word between each two neighbouring spaces, so the list may hold many
  // empty entries.
  normalizeAliasWords: (written) => normalizeAliasWords(written.split(' ')),
  // Selections
  simplified,
  isHeavy,
  writeFromTemplates: (written) =>
    writeFromTemplates({
      ...order,
      interests,
      sources: [{ id: 'message:1', kind: 'chat', token: '', text: `Аня: ${written}` }],
    }),
};

/**
 * The short text is the beginning of the long one, so both have the same pattern and only the
 * length differs. Cutting comes before `text`, so the functions get what that shape lets through.
 */
const letIn = Object.entries(hostile).map(([name, written]) => ({
  name,
  short: text(written.slice(0, LONGEST_TEXT / SHARE)),
  long: text(written.slice(0, LONGEST_TEXT)),
}));

test.each(Object.entries(works))('%s takes its time only for the length of a text', (_, work) => {
  // Slow texts are collected instead of failing at the first, so one run of the test names every
  // text that a function is slow with.
  const slow = letIn.flatMap(({ name, short, long }) => {
    const times = growth(
      () => work(short),
      () => work(long),
    );
    return times > LIMIT ? [`${name}: ${times.toFixed(1)} times as long`] : [];
  });
  expect(slow).toEqual([]);
});

// --- Lists

const many = <Item>(count: number, item: (place: number) => Item) =>
  Array.from({ length: count }, (_, place) => item(place));
/**
 * A note line with a single run, so the number of lines is all that grows.
 */
const line = (id: string, written: string): NoteNode => ({
  id,
  type: 'paragraph',
  runs: [{ text: written }],
});
/**
 * The ids count up from w0. The case that toggles `w1` needs at least two wishes, and its short
 * list has 4000 / 16 = 250.
 */
const wish = (place: number) => ({
  id: `w${place}`,
  title: 'Каяк',
  subtitle: '',
  category: '',
  done: false,
  author: 'me' as const,
  firstSharedDay: '2026-12-28',
});
/**
 * The date is scheduled for 2, later than the 1 that is passed to `withoutOpenCalls` below.
 */
const secretDate = {
  ...{ createdBy: 'me' as const, createdAt: 0, scheduledAt: 2, remindAt: 0 },
  ...{ preparation: '', timezone: 'UTC', notifiedAt: 1 },
};
/**
 * The action passes its shape check before it reaches the reducer, as one from a phone would, so
 * the time of both is measured. The state in `from` is used unchecked.
 */
const send = (action: StoreAction, from = state) => reducer(from, storeAction(action));

/**
 * Each case has a name, its largest count, and a function that prepares the data for a count and
 * returns the work to be timed. Preparation must stay outside the returned function, or its time
 * would hide that of the work. The largest count should be divisible by 16.
 */
const lists: [string, number, (count: number) => () => unknown][] = [
  [
    'lines of one family in a note',
    10_000,
    (count) => {
      const lines = many(count, (place) => line(`l~${place}`, 'а'));
      // The ids share the beginning `l~` with the lines above, but no id and no text occurs on
      // both sides. A search for a partner can't end early with an exact match.
      const nodes = many(count, (place) => line(`l~other${place}`, 'б'));
      return () => inLinesOf({ lines }, { title: '', nodes });
    },
  ],
  [
    'checks of an older note',
    10_000,
    (count) => {
      const checks = many(count, () => ({ text: 'Хлеб', done: false }));
      return () => send({ type: 'NOTE_SAVE', note: { ...note(''), checks } });
    },
  ],
  [
    'wishes that one message announces',
    4000,
    (count) => {
      const wishes = many(count, wish);
      const wishDigest = {
        author: 'me' as const,
        day: '2026-12-28',
        wishIds: wishes.map(({ id }) => id),
      };
      // The message names every wish of the pair. Looking up each id by walking through all wishes
      // would take up to 4000 × 4000 = 16 million steps.
      const pair = { ...state, wishes, messages: [chatMessage({ from: 'system', wishDigest })] };
      return () => send({ type: 'WISH_TOGGLE', id: 'w1' }, pair);
    },
  ],
  [
    'photos of one moment',
    48,
    (count) => {
      // The count of 48 stays below `MOST_PHOTOS`, which is 50, so the action isn't refused for
      // its length. A sixteenth of it is 3 photos.
      const photos = many(count, (place) => ({ id: `${place}`, uri: 'brenta-file:remote/a.jpg' }));
      return () => send({ type: 'MOMENTS_CAPTURE', person: 'me', photos });
    },
  ],
  [
    'photos of a moment that grew with each save and is deleted',
    4000,
    (count) => {
      const ids = many(count, (place) => `m${place}`);
      // Every memory belongs to the moment and has a source message id of its own, so deleting the
      // moment concerns the whole list.
      const memories = ids.map((id) => ({
        id,
        title: '',
        date: '',
        imageKey: '',
        sourceMessageId: `p${id}`,
      }));
      const source = { kind: 'own' as const, id: 'o' };
      const moment = { id: 'o', source, paired: true, answers: {}, mediaIds: ids, createdAt: 1, isoDate: '' };
      const pair = { ...state, memories, savedMoments: [{ ...moment, owner: 'me' as const }] };
      return () => send({ type: 'MOMENT_DELETE', id: 'o' }, pair);
    },
  ],
  [
    'plans with reminders that somebody brings along',
    4000,
    (count) => {
      const plans = many(count, (place) => ({ id: `e${place}`, title: 'Каяк', date: '', isoDate: '' }));
      // Each plan has a reminder under its own id, so plans and reminders grow together.
      const reminders = Object.fromEntries(plans.map(({ id }) => [id, { enabled: true, from: 0 }]));
      const alone = newSharedState(0);
      const had = { ...alone, sharedEvents: plans, calendarPreferences: { me: reminders, partner: {} } };
      const who = { from: 'me', to: 'partner', onlyPrivate: false, isOfTwo: false, hasMinor: false } as const;
      return () => moved(had, alone, who);
    },
  ],
  [
    'secret dates and invitations to games of somebody who leaves',
    4000,
    (count) => {
      const invitation = { kind: 'invitation', status: 'pending', updatedAt: 0, revision: 1 } as const;
      const messages = many(count, (place) =>
        chatMessage({ id: `${place}`, from: 'system', systemEvent: { ...invitation, key: `${place}` } }),
      );
      const dateSurprises = many(count, (place) => ({ ...secretDate, id: `s${place}` }));
      return () => withoutOpenCalls({ ...state, messages, dateSurprises }, 1);
    },
  ],
  [
    'messages that answer each other',
    4000,
    (count) => {
      // Each message answers the one before it, which makes a single chain of up to 4000. The
      // first answers `-1`, an id that no message has.
      const messages = many(count, (place) =>
        chatMessage({
          id: `${place}`,
          replyTo: { id: `${place - 1}`, from: 'me', text: '', hasDrawing: false },
        }),
      );
      return () => visibleChatMessages({ ...state, messages });
    },
  ],
];

test('a long search is prepared once, and not for every message', () => {
  // The number of messages stays at 2000 and only the query grows, from one letter to
  // `LONGEST_TEXT`. Preparing the query once adds little to the walk through the messages, but
  // preparing it for each of them would multiply that cost by 2000.
  const messages = many(2000, (place) => chatMessage({ id: `${place}` }));
  const search = (query: string) => () => visibleChatMessages({ ...state, messages }, query);
  expect(growth(search('я'), search('я'.repeat(LONGEST_TEXT)))).toBeLessThanOrEqual(LIMIT);
});

test.each(lists)('%s take their time only for their number', (_, most, workOn) => {
  // Both data sets are built while the arguments are evaluated, before `growth` starts to measure.
  expect(growth(workOn(most / SHARE), workOn(most))).toBeLessThanOrEqual(LIMIT);
});
