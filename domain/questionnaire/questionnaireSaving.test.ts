/*
 * Chains saves and a take-back, passing on the state that came before. A second phone is played by
 * `before`, the answers it had found when editing began: an answer equal to that one gives way to
 * what is saved now. Saving also updates the cards in the dialogue, which stay invitations until
 * both have answered. Since only the active person can save, `on` switches the device between the
 * two.
 */
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { myNuancesAnswered, readMyNuancesDraft } from './questionnaire';
import { saveMyNuances, takeBackMyNuances } from './questionnaireSaving';

/**
 * Only the first answer varies, so two of these sets differ in question 0 alone.
 */
const answers = (support: string) => [
  { choices: [support], text: '' },
  { choices: [], text: 'Шум' },
  { choices: ['play'], text: '' },
];

const fresh = {
  activePerson: 'me',
  selfName: 'Аня',
  partnerName: 'Лев',
  personalNuances: {},
  scenarioSessions: [],
  messages: [{ id: 'hello', from: 'me', text: 'Привет', time: '10:00' }],
} as unknown as PairState;

const on = (person: Person, state: PairState): PairState => ({ ...state, activePerson: person });
/**
 * Keeps what follows the last colon; an id without one, such as 'hello', stays whole.
 */
const ids = (messages: ChatMessage[]) => messages.map(({ id }) => id.split(':').at(-1));

test('who changes one answer on a second phone leaves alone what the first one has changed', () => {
  const before = answers('hugs');
  const first = saveMyNuances(fresh, 'me', 'r1', before, 1000);
  const there = saveMyNuances(first, 'me', 'r2', answers('words'), 2000, { before });
  const here = [...before.slice(0, 2), { choices: ['rest'], text: '' }];
  // This phone still holds 'hugs', equal to its `before`, so the saved 'words' stays. Only 'rest'
  // differs from `before` and is taken over.
  const both = saveMyNuances(there, 'me', 'r3', here, 3000, { before });
  expect(both.personalNuances.me?.answers.map(({ choices }) => choices)).toEqual([['words'], [], ['rest']]);
});

test('an answer that was taken back on one phone isn’t brought back by another one that still has it', () => {
  const before = answers('hugs');
  const first = saveMyNuances(fresh, 'me', 'r1', before, 1000);
  const less = takeBackMyNuances(first, 'my-nuances:together', 'me');
  // The late phone sends 'play' again, but that equals its `before`, so the emptied answer stays
  // empty.
  const late = saveMyNuances(less, 'me', 'r2', answers('words'), 2000, { before });
  expect(late.personalNuances.me?.answers.map(myNuancesAnswered)).toEqual([true, true, false]);
  // Nor by the form, if she had opened it before.
  const draft = JSON.stringify({ answers: before, before });
  // The saved third answer no longer equals the draft's `before`, so the blank one replaces
  // 'play'.
  const reopened = readMyNuancesDraft(draft, less.personalNuances.me).answers;
  expect(reopened.map(myNuancesAnswered)).toEqual([true, true, false]);
  // Given anew, it counts again.
  const anew = [...before.slice(0, 2), { choices: ['rest'], text: '' }];
  // 'rest' differs from the 'play' in `before`, so it counts as new and fills the emptied place.
  const given = saveMyNuances(less, 'me', 'r2', anew, 2000, { before });
  expect(given.personalNuances.me?.answers[2]?.choices).toEqual(['rest']);
});

test('what is told to a partner on one phone stays with that one when another phone saves another answer', () => {
  const before = answers('hugs');
  const first = saveMyNuances(fresh, 'me', 'r1', before, 1000);
  const there = saveMyNuances(first, 'me', 'r2', answers('words'), 2000, { before, toPartner: true });
  const here = [...before.slice(0, 2), { choices: ['rest'], text: '' }];
  const isToPartner = (state: PairState) => state.personalNuances.me?.toPartner ?? false;
  // The merged answers contain 'words' where this phone gave 'hugs'. That difference carries the
  // saved flag over, though this save doesn't set it.
  expect(isToPartner(saveMyNuances(there, 'me', 'r3', here, 3000, { before }))).toBe(true);
  // Who has seen all answers, and saves them again while alone, tells them to whoever comes.
  expect(isToPartner(saveMyNuances(there, 'me', 'r3', here, 3000))).toBe(false);
});

test('the answers open to both when both have answered', () => {
  const first = saveMyNuances(fresh, 'me', 'r1', answers('hugs'), 1000);
  const waiting = first.messages.slice(1);
  // Skips 'hello' and leaves one card per question, of which only the last notifies.
  expect(waiting.map(({ notificationFor }) => notificationFor)).toEqual([undefined, undefined, 'partner']);
  // What one has answered must not show before the other has.
  expect(JSON.stringify(waiting)).not.toMatch(/Обнимешь|Шум|Играть/);
  expect(first.scenarioSessions.every(({ endedAt }) => endedAt === undefined)).toBe(true);

  // A message after the cards makes it visible that they move to the end once the answers open.
  const later = {
    ...first,
    messages: [...first.messages, { ...fresh.messages[0], id: 'later' } as ChatMessage],
  };
  const both = saveMyNuances(on('partner', later), 'partner', 'r2', answers('humor'), 2000);
  expect(ids(both.messages)).toEqual(['hello', 'later', 'support', 'avoid', 'together']);
  expect(both.messages[2]).toMatchObject({
    text: 'Когда мне непросто, то обычно мне помогает, когда ты…\n\nАня: Обнимешь\n\nЛев: Рассмешишь',
    systemEvent: { kind: 'result', status: 'completed', revision: 2 },
    createdAt: 2000,
  });
  // The partner completed the answers and is the one in whose name the card is written, so the
  // notification goes to the other person.
  expect(both.messages.at(-1)?.notificationFor).toBe('me');
  expect(both.scenarioSessions.map(({ endedAt }) => endedAt)).toEqual([2000, 2000, 2000]);

  // A change rewrites its own message, in place and without a notification.
  const changed = saveMyNuances(on('me', both), 'me', 'r3', answers('words'), 3000);
  // Compares messages by identity: the two cards whose answers are unchanged must remain the same
  // objects. The rewritten one keeps its place and time because its session had already ended.
  expect(changed.messages.filter((message, i) => message !== both.messages[i])).toMatchObject([
    {
      text: expect.stringContaining('Аня: Скажешь тёплые слова'),
      createdAt: 2000,
      notificationFor: undefined,
    },
  ]);
  // No answer differs from the published ones, so no card is written and even the array is the
  // same, although the revision is new.
  expect(saveMyNuances(changed, 'me', 'r4', answers('words'), 4000).messages).toBe(changed.messages);
});

test('what may not be saved changes nothing', () => {
  const saved = saveMyNuances(fresh, 'me', 'r1', answers('hugs'), 1000);
  // In order: a person who isn't active, a revision already saved, an empty one, one of 121
  // characters where 120 are allowed, a time that isn't finite, and an option of another question.
  const attempts: Parameters<typeof saveMyNuances>[] = [
    [saved, 'partner', 'r2', answers('hugs'), 2000],
    [saved, 'me', 'r1', answers('words'), 2000],
    [saved, 'me', '', answers('words'), 2000],
    [saved, 'me', 'r'.repeat(121), answers('words'), 2000],
    [saved, 'me', 'r2', answers('words'), Number.NaN],
    [saved, 'me', 'r2', answers('advice'), 2000],
  ];
  // A refused save returns the very state it was given, hence the check by identity.
  for (const attempt of attempts) expect(saveMyNuances(...attempt)).toBe(saved);
});
