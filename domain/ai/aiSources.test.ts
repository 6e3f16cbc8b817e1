import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { myNuancesSessionId } from '@/domain/questionnaire/questionnaire';
import type { AiPreferences, AiSourceReference } from '@/domain/records/ai';
import type { PairState } from '@/domain/records/pairState';
import { aiReferenceAllowed, aiTextToken, collectAiSources } from './aiSources';

const consent = (...sources: string[]): AiPreferences => ({
  enabled: true,
  consentVersion: 1,
  sources: Object.fromEntries(
    ['chat', 'moments', 'notes', 'wishes'].map((id) => [id, sources.includes(id)]),
  ) as AiPreferences['sources'],
});
const everything = consent('chat', 'moments', 'notes', 'wishes');

const questionnaire = { version: 1, revision: 'r', updatedAt: 1 };
const answers = (text: string) => [text, 'Спешка', 'Кино'].map((answer) => ({ choices: [], text: answer }));
const card = { id: 'q', prompt: 'Что тебя радует?' };

/** One source of each kind, and next to each a private or unfinished one that holds the word "тайна". */
const pair = {
  activePerson: 'me',
  selfName: 'Аня',
  partnerName: 'Лев',
  aiPreferences: { me: everything, partner: everything },
  aiCards: [],
  personalNuances: {
    me: { ...questionnaire, answers: answers('Чай') },
    partner: { ...questionnaire, answers: answers('Тишина') },
  },
  moods: {
    me: { value: 'Норм', need: 'play', at: Date.now() },
    partner: { value: 'Грустно', at: Date.now() - 2 * 864e5 },
  },
  notes: [
    { id: 'n', title: 'Поход', text: '', checks: [{ text: 'Палатка' }], createdAt: 5, updatedAt: 7 },
    { id: 'p', title: 'тайна', text: '', visibility: 'private' },
    { id: 'empty', title: ' ', text: '' },
  ],
  wishes: [{ id: 'w', title: 'Гамак', subtitle: 'В сад' }],
  sharedEvents: [
    { id: 'e', title: 'Театр', isoDate: '2024-05-10' },
    { id: 'p', title: 'тайна', isoDate: '2024-05-10', visibility: 'private' },
  ],
  memories: [{ id: 'm', title: 'Море' }],
  savedMoments: [
    {
      id: 's',
      source: { kind: 'own', id: 'x' },
      question: 'Что хочется запомнить?',
      answers: { me: 'Закат' },
      createdAt: 3,
    },
    { id: 'half', source: { kind: 'own', id: 'y' }, paired: true, answers: { me: 'тайна' }, createdAt: 3 },
  ],
  scenarioSessions: [
    { id: 'both', cards: [card], index: 0, answers: { q: { me: 'Утро', partner: 'Кофе' } }, createdAt: 9 },
    { id: 'one', cards: [card], index: 0, answers: { q: { me: 'тайна' } }, createdAt: 9 },
    {
      id: 'gone',
      cards: [{ id: 'ai-gone', prompt: '' }],
      index: 0,
      answers: { 'ai-gone': { me: 'тайна', partner: 'тайна' } },
      createdAt: 9,
    },
  ],
  messages: [
    { id: '1', from: 'me', text: 'Привет', createdAt: 4 },
    { id: '2', from: 'partner', text: '', imageUri: 'file://a.jpg' },
    { id: '3', from: 'system', text: 'тайна' },
    { id: '4', from: 'me', text: 'тайна', forwardedFrom: { from: 'partner', time: '' } },
  ],
} as unknown as PairState;

const texts = (state: PairState) => collectAiSources(state).map(({ id, text }) => `${id} = ${text}`);
const withConsent = (me?: AiPreferences, partner?: AiPreferences) => ({
  ...pair,
  aiPreferences: { me, partner },
});

test('the texts that both devices and the server have to agree on', () => {
  expect(texts(pair)).toEqual([
    'nuances:me:0 = Аня; Помогает в трудный момент: Чай',
    'nuances:me:1 = Аня; Мешает в трудный момент: Спешка',
    'nuances:me:2 = Аня; Любит вместе: Кино',
    'mood:me = Аня: В порядке; Подурачиться',
    'nuances:partner:0 = Лев; Помогает в трудный момент: Тишина',
    'nuances:partner:1 = Лев; Мешает в трудный момент: Спешка',
    'nuances:partner:2 = Лев; Любит вместе: Кино',
    'note:n = Поход\nПалатка',
    'wish:w = Гамак\nВ сад',
    'event:e = Театр\n2024-05-10',
    'memory:m = Море',
    'moment:s = Что хочется запомнить?\nЗакат',
    'answer:both:q = Что тебя радует?\nАня: Утро\nЛев: Кофе',
    'message:1 = Аня: Привет',
    'message:2 = Лев:',
  ]);
  expect(collectAiSources(pair).find(({ id }) => id === 'note:n')?.at).toBe(7);
  expect([aiTextToken('abc'), aiTextToken('я')]).toEqual(['1a47e90b:3', 'ca05b43e:1']);
});

test('nothing is used that somebody has not allowed', () => {
  const kinds = (state: PairState) => [...new Set(texts(state).map((text) => text.split(/[: ]/)[0]))];
  expect(kinds(withConsent(undefined, { ...everything, enabled: false }))).toEqual([]);
  expect(kinds(withConsent({ ...everything, consentVersion: 0 }, undefined))).toEqual([]);
  expect(texts(withConsent(everything)).every((text) => /^(nuances|mood):me/.test(text))).toBe(true);
  expect(kinds(withConsent(everything, consent('wishes')))).toEqual([
    'nuances',
    'mood',
    'wish',
    'event',
    'answer',
  ]);
});

test('nothing is used that is for adults, whatever the two allow today', () => {
  const adult = catalogueMaterials.find(materialAdult)?.id ?? '';
  const [answered] = pair.scenarioSessions;
  const [event] = pair.sharedEvents;
  const [moment] = pair.savedMoments;
  const [message] = pair.messages;
  const spicy = {
    ...pair,
    activitySpark: { adult: { me: 'allowed', partner: 'allowed' }, recent: { me: [], partner: [] } },
    scenarioSessions: [{ ...answered, id: 'x', rewardGameId: adult }],
    sharedEvents: [{ ...event, activity: { kind: 'game', id: adult } }],
    savedMoments: [{ ...moment, source: { kind: 'question', id: 'x', cardId: 'q' }, mediaIds: ['m'] }],
    messages: [{ ...message, gameId: adult }, { ...message, id: 'one-way:x' }, message],
  } as unknown as PairState;
  const left = texts(spicy).filter((text) => !/^(nuances|mood|note|wish)/.test(text));
  expect(left).toEqual(['message:1 = Аня: Привет']);
});

test('a questionnaire says nothing of sex where one of the two is a minor', () => {
  const [answered] = pair.scenarioSessions;
  const id = myNuancesSessionId('together');
  const said = { q: { me: 'Играть и веселиться · Заниматься любовью', partner: 'Кофе' } };
  const told = (partner: string) =>
    texts({
      ...pair,
      profileAges: { me: 'adult', partner },
      scenarioSessions: [{ ...answered, id, answers: said }],
    } as unknown as PairState).filter((text) => text.startsWith('answer'));
  expect([told('adult').length, told('minor').length]).toEqual([1, 0]);
});

test('a questionnaire waits for the other one', () => {
  const { me } = pair.personalNuances;
  expect(texts({ ...pair, personalNuances: { me } }).join()).not.toContain('Чай');
});

test('only the newest messages are read, and long texts are cut', () => {
  const messages = Array.from({ length: 70 }, (_, i) => ({ id: `${i}`, from: 'me', text: 'я'.repeat(2000) }));
  const found = collectAiSources({ ...pair, messages } as PairState).filter(({ kind }) => kind === 'chat');
  expect(found).toHaveLength(60);
  expect(found[0]).toMatchObject({ id: 'message:10', token: expect.stringMatching(/:1600$/) });
});

test('a source named by a card may be used as long as its person agrees', () => {
  const mood = collectAiSources(pair).find(({ kind }) => kind === 'mood') as AiSourceReference;
  const nuances = { id: 'nuances:me:0', kind: 'nuances', token: 'any' } as const;
  const allowed = (state: PairState) =>
    [mood, nuances, { ...nuances, id: 'nuances:constructor:0' }].map((source) =>
      aiReferenceAllowed(state, source),
    );
  expect(allowed(pair)).toEqual([true, true, false]);
  expect(allowed(withConsent(undefined, everything))).toEqual([false, false, false]);
  const changed = { ...pair, moods: { me: { value: 'Норм', at: Date.now() }, partner: null } } as PairState;
  expect(allowed(changed)).toEqual([false, true, false]);
});
