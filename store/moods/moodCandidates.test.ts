/*
 * Checks how stored records become ranked suggestions for two people, with the clock passed in as
 * a fixed time. Small builders make wishes, lists and moods, and `pairState` puts them into a
 * state. The first tests cover the lower steps: words to a profile, a reference to a material, a
 * material to its hash, and the moods to a context text. The `moodCandidates` group then runs
 * these steps together and looks at which keys remain, in what order, and with what priority and
 * preparer.
 */
import { dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import { addDays, dayStamp } from '@/domain/base/localTime';
import type { MaterialReference, MoodFeedbackEntry, MoodRecord } from '@/domain/records/moods';
import type { Note } from '@/domain/records/notes';
import type { PairState, Person } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';
import { pairState } from '@/store/testing/pairState';
import { moodCandidates, moodContext } from './moodCandidates';
import { materialSignature, resolveMoodMaterial } from './moodMaterials';
import { textProfile } from './textProfile';

/**
 * Months count from 0, so this is 10 May, at local noon. Half a day lies on either side, so adding
 * 24 hours lands on the next calendar day even if the clocks change.
 */
const now = new Date(2026, 4, 10, 12).getTime();
const today = dayStamp(now);
const mood = (value: MoodRecord['value'], fields: Partial<MoodRecord> = {}) => ({
  value,
  at: now,
  ...fields,
});
const fine = { me: mood('Норм'), partner: mood('Норм') };
/**
 * The title doubles as the id, so a reference can name a wish by its title. Two wishes in one
 * state therefore need different titles.
 */
const wish = (title: string, fields: Partial<Wish> = {}): Wish => ({
  id: title,
  title,
  subtitle: '',
  category: '',
  done: false,
  ...fields,
});
/**
 * The checks carry no ids of their own. Their ids come from the note and the position, so the
 * first key of `items` in note `n` becomes `n:item:0`.
 */
const list = (id: string, items: Record<string, boolean>, fields: Partial<Note> = {}): Note => ({
  id,
  title: 'Планы',
  color: '',
  text: '',
  checks: Object.entries(items).map(([text, done]) => ({ text, done })),
  ...fields,
});
const resolve = (state: PairState, ref: MaterialReference, doneAllowed = true) =>
  resolveMoodMaterial(state, ref, now, doneAllowed);

// An expected text reads as energy, flags, then intents, and null means that the words give no
// profile, so such a material is never proposed. Near misses stand side by side: «Мастер-класс» is
// an activity, «Мастер и её класс» is not. `constructor` is a property that plain objects inherit,
// and it must not be taken for a known word.
test.each([
  ['  купить билеты в кино', null],
  ['Выбрать на лето место для отпуска', null],
  ['Надо выбрать подарок', null],
  ['Мастер-класс по чаю', '3 adventure preparation: novelty'],
  ['Мастер и её класс', null],
  ['Теплые слова перед сном', '1 gentle home: words'],
  ['Послушать, что у меня нового', '1 gentle home: listening'],
  ['ужин в кафе', '1 gentle adventure preparation: presence novelty'],
  ['Ужин дома', '1 gentle adventure home preparation: presence novelty'],
  ['Погулять по парку', '2 adventure: outdoors novelty distraction'],
  ['В музей, билет с собой', '2 adventure preparation: outdoors novelty distraction'],
  ['constructor', null],
])('%j asks for: %s', (text, expected) => {
  const profile = textProfile(text);
  // Null can't be destructured below, so it is compared here. A row that expects a text still
  // fails at this point.
  if (!profile) return expect(profile).toBe(expected);
  const { energy, intents = [], ...flags } = profile;
  // Flags appear in the field order of the profile, so rows with several flags also fail if that
  // order changes, which would change the hashes too.
  const set = Object.entries(flags).flatMap(([flag, on]) => (on ? [flag] : []));
  expect(`${[energy, ...set].join(' ')}: ${intents.join(' ')}`).toBe(expected);
});

test('what cannot be done together now is no material', () => {
  const state = pairState({
    wishes: [
      wish('Купить кино', { category: 'Кино' }),
      wish('Погладить кота', { category: 'Книги' }),
      wish('Массаж', { done: true }),
    ],
    notes: [list('n', { Массаж: true }), list('secret', { Массаж: false }, { visibility: 'private' })],
    sharedEvents: [
      { id: 'e', title: 'Массаж', date: '', isoDate: '', visibility: 'private' },
      { id: 'c', title: 'Массаж', date: '', isoDate: '', activity: { kind: 'checkin', id: 'c' } },
    ],
    dailyTasks: {
      [today]: { day: today, taskId: 'notice', createdAt: 0, completedBy: ['me', 'partner'], answers: {} },
    },
  });
  // Each reference fails for its own reason. The purchase is refused although its category is
  // «Кино», because the verb is tested before the category. The others are hidden from the
  // partner, a check-in, done by both today, from another day, or without an item or profile to be
  // found.
  const none: MaterialReference[] = [
    { kind: 'wish', id: 'Купить кино' },
    { kind: 'check', id: 'n', itemId: 'gone' },
    { kind: 'check', id: 'secret', itemId: 'secret:item:0' },
    { kind: 'event', id: 'e' },
    { kind: 'event', id: 'c' },
    { kind: 'task', id: today },
    { kind: 'task', id: addDays(today, -1) },
    { kind: 'task', id: 'catalog:question' },
    { kind: 'game', id: 'alias' },
    { kind: 'game', id: 'constructor' },
    { kind: 'date', id: 'date-11' },
  ];
  expect(none.map((ref) => resolve(state, ref))).toEqual(none.map(() => null));

  // The category decides before the words are read, so a book gets the profile for rest whatever
  // its title says.
  expect(resolve(state, { kind: 'wish', id: 'Погладить кота' })?.profile.intents).toContain('rest');
  // Fulfilled items still resolve by default, because an accepted proposal has to stay valid after
  // its wish is ticked. `moodCandidates` passes false, so they aren't suggested anew.
  const done: MaterialReference[] = [
    { kind: 'wish', id: 'Массаж' },
    { kind: 'check', id: 'n', itemId: 'n:item:0' },
  ];
  expect(done.map((ref) => resolve(state, ref)?.title)).toEqual(['Массаж', 'Массаж']);
  expect(done.map((ref) => resolve(state, ref, false))).toEqual([null, null]);

  // The same task with nobody done is a material again, so it was the two confirmations that ruled
  // it out above.
  const open = pairState({
    dailyTasks: { [today]: { ...state.dailyTasks[today], completedBy: [] } } as never,
  });
  expect(resolve(open, { kind: 'task', id: today })?.title).toBe(dailyTaskCatalog[0].title);
});

test('phones compare what a material looks like', () => {
  const state = pairState({ wishes: [wish('Обнять 🐈')] });
  const candidate = resolve(state, { kind: 'wish', id: 'Обнять 🐈' });
  // The hash is pinned because proposals store it: a new title, source, profile or field order
  // would make open ones expire. The emoji takes two UTF-16 units, so the value also depends on
  // how the hash steps through a text.
  expect(candidate && materialSignature(candidate)).toBe('b1b4b2d6');
});

test('the context changes with either mood, and in the morning', () => {
  expect(moodContext(pairState(), now)).toBe(`["${today}",null,null]`);
  const moods = { me: mood('Грустно', { need: 'talk', care: 'support' }), partner: mood('Норм') };
  // The order is value, time, care, need, and a missing care or need becomes an empty text rather
  // than null.
  const texts = `["Грустно",${now},"support","talk"],["Норм",${now},"",""]`;
  expect(moodContext(pairState({ moods }), now)).toBe(`["${today}",${texts}]`);
  expect(moodContext(pairState({ moods }), now + 86_400_000)).toBe(`["${addDays(today, 1)}",null,null]`);
});

describe('moodCandidates', () => {
  const keys = (state: PairState, refs?: MaterialReference[]) =>
    moodCandidates(state, now, refs).map(({ key }) => key);
  const refs = (...ids: string[]): MaterialReference[] => ids.map((id) => ({ kind: 'wish', id }));

  test('needs both moods, or to be forced', () => {
    const wishes = [wish('Ужин дома'), wish('Массаж'), wish('Секс')];
    const state = pairState({ wishes, moods: { me: mood('На нуле'), partner: null } });
    const all = refs('Ужин дома', 'Массаж', 'Секс');
    const forced = (options = {}) => moodCandidates(state, now, all, true, options).map(({ title }) => title);
    // One mood is missing, so nothing is ranked. Forced, the list is ranked without any mood, and
    // equal priorities fall back to the order of the keys. With the known mood, dinner drops out:
    // it needs preparation, one partner is low, and a preparer is named only when both moods are
    // known.
    expect(keys(state, all)).toEqual([]);
    expect(forced()).toEqual(['Массаж', 'Ужин дома']);
    expect(forced({ useKnownMoods: true })).toEqual(['Массаж']);
  });

  test('who has the strength prepares', () => {
    const preparers = (me: MoodRecord, partner: MoodRecord) =>
      moodCandidates(
        pairState({ wishes: [wish('Ужин дома')], moods: { me, partner } }),
        now,
        refs('Ужин дома'),
      ).map(({ preparationBy }) => preparationBy);
    expect(preparers(mood('На нуле'), mood('Норм'))).toEqual(['partner']);
    expect(preparers(mood('Норм'), mood('На нуле'))).toEqual(['me']);
    expect(preparers(mood('Норм'), mood('Норм'))).toEqual([undefined]);
    // With both low there is nobody to prepare, so dinner is dropped. With both well it stays, but
    // names no preparer.
    expect(preparers(mood('На нуле'), mood('На нуле'))).toEqual([]);
  });

  test('the pair’s own list holds what is open, shared and still ahead', () => {
    const plan = (id: string, day: string, fields = {}) => ({
      id,
      title: 'Массаж',
      date: '',
      isoDate: day,
      ...fields,
    });
    const state = pairState({
      moods: fine,
      wishes: [wish('Массаж'), wish('Поцелуй', { done: true })],
      notes: [list('n', { Массаж: false, ' ': false, Поцелуй: true })],
      savedDates: ['date-1'],
      memories: [{ id: 'm', title: 'Смешное кино', date: '', imageKey: 'nature' }],
      sharedEvents: [
        plan('past', addDays(today, -1)),
        plan('weekly', addDays(today, -1), { recurrence: 'weekly' }),
        plan('now', today),
        plan('undated', ''),
      ],
    });
    const own = keys(state);
    // The first five share one priority and are sorted by key, while a memory starts at 80 instead
    // of 100. The blank line, the ticked items, the past plan and the undated one are left out,
    // but a weekly plan stays although its first day is over.
    expect(own.slice(0, 6)).toEqual([
      'check:n:n:item:0',
      'date:date-1:',
      'event:now:',
      'event:weekly:',
      'wish:Массаж:',
      'memory:m:',
    ]);
    expect(own).toEqual(expect.arrayContaining(['game:tic-tac-toe:', 'game:draw:']));
    // So many can come only from the catalogue, which shows that it is part of the default
    // references.
    expect(own.length).toBeGreaterThan(500);
  });

  test('favourites and what both liked come first, what one of them disliked not at all', () => {
    const feedback = (person: Person, choice: MoodFeedbackEntry['choice'], id: string) => ({
      proposalId: '',
      person,
      choice,
      materialKey: `game:${id}:`,
      at: 0,
    });
    const state = pairState({
      moods: fine,
      favoriteActivities: [{ kind: 'game', id: 'draw' }],
      completedBy: { me: [], partner: ['quiz'] },
      moodFeedback: [
        feedback('me', 'different', 'quiz'),
        feedback('me', 'repeat', 'quiz'),
        feedback('partner', 'repeat', 'quiz'),
        feedback('me', 'repeat', 'match'),
        feedback('partner', 'different', 'match'),
      ],
    });
    const games = ['match', 'guide', 'quiz', 'draw'].map((id): MaterialReference => ({ kind: 'game', id }));
    const ranked = moodCandidates(state, now, games);
    // The later answer replaces the earlier one, so `quiz` has two repeats: 20 + 2 × 12 = 44. It
    // counts as played although only the partner completed it. `draw` is raised to 100 as a
    // favourite, and one «different» removes `match` despite the other's repeat.
    expect(ranked.map(({ ref, priority, replay }) => [ref.id, priority, replay])).toEqual([
      ['draw', 100, false],
      ['quiz', 44, true],
      ['guide', 20, false],
    ]);
  });

  test('a wish for something counts more than what a mood likes anyway', () => {
    const priorities = (me: MoodRecord) =>
      moodCandidates(
        pairState({ wishes: [wish('Обнять')], moods: { me, partner: mood('Норм') } }),
        now,
        refs('Обнять'),
      ).map(({ priority }) => priority);
    // Without a need each matching intent adds 6, so three give 100 + 18. With a need a match adds
    // 12, but only one is left here: 100 + 12. The total may thus be lower although the single
    // match weighs more.
    expect(priorities(mood('Хочу нежности'))).toEqual([118]);
    expect(priorities(mood('Хочу нежности', { need: 'hugs' }))).toEqual([112]);
  });
});
