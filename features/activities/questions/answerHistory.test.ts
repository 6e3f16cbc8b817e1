import type { PoolQuestion } from '@/domain/activities/questionCategories';
import { questionDialogueView } from '@/domain/activities/questionSteps';
import type { Person } from '@/domain/base/common';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { otherPerson, persons } from '@/domain/pair/persons';
import { catalogueQuestion } from '@/domain/recommendation/questionPool';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { RUBY_QUEST, RUBY_VERSION } from '@/domain/rewards/rubies';
import { foundSession, startedSession } from '@/features/activities/scenarios/catalogueSession';
import { foundBy, visibleChatMessages } from '@/store/dialogue/visibleMessages';
import { nextSessionId } from '@/store/sessions/beginnings';
import { drawFrom } from '@/store/testing/chances';
import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { asTaskOfDay, newQuestionSession, newQuestionSessionId, questionSession } from './questionSession';

// Two people answer for a week. Whatever somebody has written stands in a card of its own, where a search finds it, and
// opens when both have answered there.

const DAY = 86_400_000;

const questions = [
  ...['content-daily-wants-01', 'content-daily-wants-03', 'check-in-question-10'].map(
    (id) => catalogueQuestion(id) as PoolQuestion,
  ),
  // Two materials that ask the same.
  ...['content-hot-roles-01-opening', 'content-hot-roles-02-opening'].map(
    (id) => catalogueQuestion(id) as PoolQuestion,
  ),
  // One of «Создано для вас».
  { id: 'ai-1', prompt: 'Что ты видишь из окна?', category: 'us', sourceGameId: 'ai-1' } as const,
];
const tasks = questions.slice(0, 3);

const scenario = catalogueMaterial('activity-21-2') as IndexedMaterial;

/** What somebody has written, and the card in which it was first seen. */
type Answer = {
  by: Person;
  text: string;
  question: string;
  at: number;
  id?: string;
  card?: string;
  inPlaceOf?: Answer;
};

/** What a phone has last heard of the pair, and what it has done since. */
type Phone = {
  person: Person;
  /** It begins every question anew on another day, and doesn't know of the task of the day elsewhere. */
  older: boolean;
  heard: PairState;
  waiting: object[];
  written: Answer[];
  /** What the person has deleted, or written anew. */
  regretted: Answer[];
};

/** How versions before 28 December 2026 found the session of a question. */
function olderSession(
  { scenarioSessions, activePerson: person }: PairState,
  id: string,
  now: number,
): ScenarioSession | undefined {
  return scenarioSessions.findLast(({ cards, taskDay, cancelledAt, answers, endedAt, createdAt }) => {
    if (taskDay || cancelledAt || cards.length > 1 || cards[0]?.id !== id) return false;
    return answers[id]?.[person] ? dayStamp(endedAt ?? createdAt) === dayStamp(now) : !endedAt;
  });
}

function week(seed: string) {
  const draw = drawFrom(seed);
  let shared = pairState({
    rewardCounts: { [RUBY_VERSION]: 1 },
    profileAges: { me: 'adult', partner: 'adult' },
    activitySpark: { adult: { me: 'allowed', partner: 'allowed' }, recent: { me: [], partner: [] } },
  });
  let answers: Answer[] = [];
  const story: string[] = [];
  const older = draw.one([undefined, undefined, ...persons]);
  const phones = persons.map(
    (person): Phone => ({
      person,
      older: person === older,
      heard: shared,
      waiting: [],
      written: [],
      regretted: [],
    }),
  );
  const viewOf = ({ person, heard, waiting }: Phone) => run({ ...heard, activePerson: person }, ...waiting);

  function write(
    phone: Phone,
    id: string,
    cardId: string,
    question: string,
    now: number,
    inPlaceOf?: Answer,
  ) {
    const { person } = phone;
    const text = `слова ${1000 + story.length}`;
    phone.written.push({ by: person, text, question, at: inPlaceOf?.at ?? now, inPlaceOf });
    phone.waiting.push({
      type: 'SCENARIO_ANSWER',
      id,
      cardId,
      person,
      answer: text,
      now,
      ...(inPlaceOf && { change: true }),
    });
    story.push(`${person} ${JSON.stringify(phone.waiting.at(-1))}`);
  }

  function answerQuestion(phone: Phone, question: PoolQuestion, now: number, opened = false) {
    const view = viewOf(phone);
    const day = dayStamp(now);
    const plain = { question, activityKind: 'question', ...(opened && { taskDay: day }) } as const;
    const asked = phone.older ? plain : asTaskOfDay(view, plain, now);
    const session =
      phone.older && !opened ? olderSession(view, question.id, now) : questionSession(view, asked, now);
    const id = session?.id ?? newQuestionSessionId(view, asked, now);
    const card = session?.cards[0] ?? question;
    if (session?.answers[card.id]?.[phone.person]) return;
    if (!session) {
      phone.waiting.push({ type: 'SCENARIO_START', session: newQuestionSession(view, asked, id, now), now });
    }
    write(phone, id, card.id, question.prompt, now);
    if (older) return;
    // Whoever comes by again on the same day finds their answer.
    const after = questionSession(viewOf(phone), asTaskOfDay(viewOf(phone), plain, now), now);
    expect(after?.answers[after.cards[0]?.id ?? '']?.[phone.person]).toBeTruthy();
  }

  const ways = {
    /** From the deck, from a collection or from «Создано для вас». */
    question: (phone: Phone, now: number) => answerQuestion(phone, draw.one(questions) as PoolQuestion, now),
    task(phone: Phone, now: number) {
      const day = dayStamp(now);
      phone.waiting.push({ type: 'TASK_ENSURE', day, now });
      const question = questions.find(({ id }) => id === viewOf(phone).dailyTasks[day]?.taskId);
      if (question) answerQuestion(phone, question, now, true);
    },
    scenario(phone: Phone, now: number) {
      const view = viewOf(phone);
      let session = foundSession(view, scenario.id, {}, now);
      if (!session) {
        const id = nextSessionId(view.scenarioSessions, 'scenario', scenario.id);
        session = startedSession(view, scenario, { id, revealTime: '20:00', now });
        phone.waiting.push({ type: 'SCENARIO_START', session, now });
      }
      const card = session.cards[session.index];
      if (!card) return;
      const given = session.answers[card.id];
      if (given?.me && given.partner) {
        phone.waiting.push({ type: 'SCENARIO_NEXT', id: session.id, cardId: card.id, now });
      } else if (!given?.[phone.person]) write(phone, session.id, card.id, scenario.title, now);
    },
    dialogue(phone: Phone, now: number) {
      const view = viewOf(phone);
      const asking = visibleChatMessages(view).map((message) => questionDialogueView(view, message));
      const card = draw.one(asking.filter((each) => each?.requiresAnswer));
      if (card) write(phone, card.sessionId, card.stepId, card.title, now);
    },
    regret(phone: Phone, now: number) {
      const { person, regretted } = phone;
      const view = viewOf(phone);
      const given = draw.one(answers.filter((each) => each.by === person && !regretted.includes(each)));
      const message = view.messages.find(({ id }) => id === given?.card);
      const step = message && questionDialogueView(view, message);
      if (!given || !step || step.ready || step.kind !== 'question') return;
      regretted.push(given);
      if (!phone.older && draw.chance(0.5))
        return write(phone, step.sessionId, step.stepId, step.prompt, now, given);
      const withdraws = { id: step.sessionId, cardId: step.stepId, person };
      phone.waiting.push({ type: 'MESSAGE_DELETE', id: message.id, ...(!phone.older && { withdraws }) });
      story.push(`${person} deletes ${given.text}`);
    },
  };

  /** The phone sends what it has done, and hears of the rest. */
  function meet(phone: Phone) {
    shared = { ...run({ ...shared, activePerson: phone.person }, ...phone.waiting), activePerson: 'me' };
    // What the partner has answered to meanwhile can't be taken back any more.
    const regretted = phone.regretted.filter((each) => !isOpen(each));
    const written = phone.written.filter(({ inPlaceOf }) => !inPlaceOf || regretted.includes(inPlaceOf));
    answers = [...answers.filter((each) => !regretted.includes(each)), ...written];
    Object.assign(phone, { heard: shared, waiting: [], written: [], regretted: [] });
    story.push(`${phone.person} is connected`);
  }

  const isOpen = ({ by, card }: Answer) => answers.some((each) => each.by !== by && each.card === card);

  function check() {
    const dialogues = { me: dialogueOf('me'), partner: dialogueOf('partner') };
    for (const answer of answers) {
      const [card, ...others] = dialogues[answer.by].find(answer.text);
      expect([answer.text, card?.text.split('\n')[0], others]).toEqual([answer.text, answer.question, []]);
      answer.card ??= card?.id;
      expect(card?.id).toBe(answer.card);
    }
    for (const answer of answers) {
      const { by, text } = answer;
      const open = isOpen(answer);
      const { find, whole } = dialogues[otherPerson(by)];
      expect([text, find(text).length, !open && whole.includes(text)]).toEqual([text, open ? 1 : 0, false]);
    }
  }

  /** Nobody waits for the partner in one card while the partner waits for them in another one with the same question. */
  function checkWaiting() {
    const waitsFor = (person: Person) =>
      shared.scenarioSessions.flatMap(({ cards, answers: given, endedAt }) => {
        const [card, ...others] = cards;
        const { [person]: own, [otherPerson(person)]: others2 } = given[card?.id ?? ''] ?? {};
        return card && !others.length && !endedAt && !own && others2 ? card.prompt : [];
      });
    const [mine, theirs] = [waitsFor('me'), waitsFor('partner')];
    const today = questions[2]?.prompt;
    expect(mine.filter((prompt) => prompt !== today && theirs.includes(prompt))).toEqual([]);
  }

  function checkRewards() {
    const paid = new Map<string, number>();
    for (const { label, createdAt, amount } of shared.pointHistory) {
      if (!label.startsWith('Шаг к близости')) continue;
      const day = dayStamp(createdAt);
      paid.set(day, (paid.get(day) ?? 0) + amount);
    }
    for (const amount of paid.values()) expect(amount).toBeLessThanOrEqual(RUBY_QUEST);
    for (const { day, taskId, completedBy } of Object.values(shared.dailyTasks)) {
      const prompt = questions.find(({ id }) => id === taskId)?.prompt;
      for (const { by, question, at } of answers) {
        if (dayStamp(at) === day && question === prompt)
          expect([day, completedBy]).toEqual([day, expect.arrayContaining([by])]);
      }
    }
  }

  function dialogueOf(activePerson: Person) {
    const view = { ...shared, activePerson };
    const shown = visibleChatMessages(view);
    return {
      whole: JSON.stringify(shown),
      find: (text: string) => shown.filter(foundBy(view, text)),
    };
  }

  function evening(start: number) {
    const day = dayStamp(start);
    const task = {
      day,
      taskId: draw.one(tasks)?.id ?? '',
      createdAt: start,
      completedBy: [],
      answers: {},
    };
    shared = { ...shared, dailyTasks: { ...shared.dailyTasks, [day]: task } };
    for (let minute = 0; minute < 10; minute += 1) {
      const phone = draw.one(phones) as Phone;
      const now = start + minute * 60_000;
      draw.one(Object.values(ways))?.(phone, now);
      // One of them is nearly always a day late.
      if (draw.chance(phone.person === 'me' ? 0.7 : 0.1)) meet(phone);
      check();
      if (!older && !phones.some(({ waiting }) => waiting.length)) checkWaiting();
      checkRewards();
    }
  }

  return { evening, story };
}

const first = Number(process.env.FIRST ?? 0);
test.each(Array.from({ length: Number(process.env.WEEKS ?? 12) }, (_, index) => `${first + index}`))(
  'week %s',
  (seed) => {
    const { evening, story } = week(seed);
    try {
      for (let day = 0; day < 7; day += 1) evening(Date.UTC(2026, 1, 9, 17) + day * DAY);
    } catch (error) {
      throw new Error([...story, error].join('\n'));
    }
  },
);
