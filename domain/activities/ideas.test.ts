/*
 * Runs one session of three linked cards through the idea functions: both partners write ideas,
 * each reacts to the merged list, and the last card shows what is left. The fixtures give the
 * finished state, and each test changes one thing in it, such as the index, the card order or a
 * missing answer. The ids of the expected ideas come from the positions in the answers, so
 * changing those texts also changes the ids that `all` has to use.
 */
import type { MaterialCard } from '@/domain/catalogue/types';
import {
  encodeIdeaReactions,
  type IdeaChoice,
  ideaReactions,
  ideaReactionsLabel,
  ideasForCard,
  ideasToDiscuss,
  parseIdeas,
  validIdeaReactions,
} from './ideas';

const source: MaterialCard = { id: 'ideas', prompt: '', answerFormat: 'ideas' };
const react: MaterialCard = {
  id: 'react',
  prompt: '',
  answerFormat: 'idea-reactions',
  ideaSourceId: 'ideas',
};
const discuss: MaterialCard = { id: 'discuss', prompt: '', reactionSourceId: 'react' };

/**
 * Keys have the form "id=text", so 'me:0=Каток' becomes the id "me:0" with the text "Каток".
 */
const reactions = (choices: Record<string, IdeaChoice>) =>
  encodeIdeaReactions(
    Object.entries(choices).map(([entry, choice]) => {
      const [id = '', text = ''] = entry.split('=');
      return { id, text, choice };
    }),
  );
const all = (me0: IdeaChoice, me1: IdeaChoice, partner1: IdeaChoice) =>
  reactions({ 'me:0=Каток': me0, 'me:1=Кино': me1, 'partner:1=Баня': partner1 });

/**
 * Index 2 means that the session has reached `discuss`. "Кино" and "КИНО" differ only in case and
 * count as one idea.
 */
const session = {
  cards: [source, react, discuss],
  index: 2,
  answers: {
    ideas: { me: 'Каток\nКино', partner: 'КИНО\nБаня' },
    react: { me: all('interested', 'no', 'discuss'), partner: all('interested', 'interested', 'interested') },
  },
};

test('reads one to three different ideas, whatever marks stand in front of them', () => {
  expect(parseIdeas('1. Каток\r\n\n - Кино\n•Баня ')).toEqual(['Каток', 'Кино', 'Баня']);
  expect(parseIdeas('а'.repeat(240))).toHaveLength(1);
  // In turn: nothing, a lone list mark, four ideas, one idea twice in different case, and 241
  // characters, one over the limit.
  for (const text of ['', ' \n-', 'а\nб\nв\nг', 'Ёлка\nёлка', 'а'.repeat(241)]) {
    expect(parseIdeas(text)).toBeUndefined();
  }
});

test('offers the ideas of both, the common ones once, when the session has come to them', () => {
  // The partner's "Баня" stays "partner:1" although "КИНО" before it is dropped, because ids are
  // given before the common ideas are filtered out.
  const ideas = [
    { id: 'me:0', text: 'Каток' },
    { id: 'me:1', text: 'Кино' },
    { id: 'partner:1', text: 'Баня' },
  ];
  expect(ideasForCard(session, react)).toEqual(ideas);
  expect(ideasForCard({ ...session, index: 0 }, react)).toEqual([]);
  // With `react` in front of `source` there is no earlier card to build on.
  expect(ideasForCard({ ...session, cards: [react, source] }, react)).toEqual([]);
  expect(ideasForCard({ ...session, answers: { ideas: { me: 'Каток' } } }, react)).toEqual([]);
});

test('reactions have to cover exactly these ideas', () => {
  expect(validIdeaReactions(session, react, all('no', 'no', 'no'))).toBe(true);
  expect(validIdeaReactions(session, react, reactions({ 'me:0=Каток': 'no' }))).toBe(false);
  // The ids and the count are right here, but "Кино!" is not the text that was offered.
  expect(
    validIdeaReactions(
      session,
      react,
      reactions({ 'me:0=Каток': 'no', 'me:1=Кино!': 'no', 'partner:1=Баня': 'no' }),
    ),
  ).toBe(false);
  // Zero reactions would match zero ideas, so only the demand for at least one idea makes this
  // false.
  expect(validIdeaReactions({ ...session, index: 0 }, react, encodeIdeaReactions([]))).toBe(false);
});

test('leaves to discuss what neither has ruled out', () => {
  // My "no" to "Кино" removes it although the partner is interested. "Баня" stays, since "discuss"
  // rules nothing out.
  expect(ideasToDiscuss(session, discuss).map(({ text }) => text)).toEqual(['Каток', 'Баня']);
  expect(ideasToDiscuss({ ...session, index: 1 }, discuss)).toEqual([]);
  const oneReaction = { ...session.answers, react: { me: session.answers.react.me } };
  expect(ideasToDiscuss({ ...session, answers: oneReaction }, discuss)).toEqual([]);
});

test('reads only well-formed reactions', () => {
  const answer = reactions({ 'me:0=Каток': 'interested', 'partner:2=Баня': 'no' });
  expect(ideaReactionsLabel(answer)).toBe('Каток — Интересно\nБаня — Не моё');
  const one = { id: 'me:0', text: 'Каток', choice: 'no' };
  // A repeated id, a position above 2, a blank text, a choice outside the list, an entry without
  // fields, and an object instead of a list.
  const broken = [
    [one, one],
    [{ ...one, id: 'me:3' }],
    [{ ...one, text: ' ' }],
    [{ ...one, choice: 'toString' }],
    [null],
    {},
  ];
  for (const value of [
    undefined,
    'Каток',
    'activity-reactions:[',
    ...broken.map((each) => `activity-reactions:${JSON.stringify(each)}`),
  ]) {
    expect(ideaReactions(value)).toBeUndefined();
  }
});
