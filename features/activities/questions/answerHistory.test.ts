import type { PoolQuestion } from '@/domain/activities/questionCategories';
import { questionDialogueView } from '@/domain/activities/questionSteps';
import type { Person } from '@/domain/base/common';
import { dayStamp } from '@/domain/base/localTime';
import { persons } from '@/domain/pair/persons';
import { catalogueQuestion } from '@/domain/recommendation/questionPool';
import type { PairState } from '@/domain/records/pairState';
import { foundBy, visibleChatMessages } from '@/store/dialogue/visibleMessages';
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
  // One of «Создано для вас».
  { id: 'ai-1', prompt: 'Что ты видишь из окна?', category: 'us', sourceGameId: 'ai-1' } as const,
];

/** What somebody has written, and the card in which it was first seen. */
type Answer = { by: Person; text: string; question: string; card?: string; inPlaceOf?: Answer };

/** What a phone has last heard of the pair, and what it has done since. */
type Phone = {
  person: Person;
  heard: PairState;
  waiting: object[];
  written: Answer[];
  /** What the person has deleted, or written anew. */
  regretted: Answer[];
};

function week(seed: string) {
  const draw = drawFrom(seed);
  let shared = pairState();
  let answers: Answer[] = [];
  const story: string[] = [];
  const phones = persons.map(
    (person): Phone => ({ person, heard: shared, waiting: [], written: [], regretted: [] }),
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
    phone.written.push({ by: person, text, question, inPlaceOf });
    phone.waiting.push({
      type: 'SCENARIO_ANSWER',
      id,
      cardId,
      person,
      answer: text,
      now,
      change: Boolean(inPlaceOf),
    });
    story.push(`${person} ${JSON.stringify(phone.waiting.at(-1))}`);
  }

  const ways = {
    /** From the deck, from «Создано для вас» or as the task of the day. */
    question(phone: Phone, now: number) {
      const view = viewOf(phone);
      const question = draw.one(questions) as PoolQuestion;
      const asked = asTaskOfDay(view, { question, activityKind: 'question' }, now);
      const session = questionSession(view, asked, now);
      const id = session?.id ?? newQuestionSessionId(view, asked);
      if (session?.answers[question.id]?.[phone.person]) return;
      if (!session) {
        phone.waiting.push({
          type: 'SCENARIO_START',
          session: newQuestionSession(view, asked, id, now),
          now,
        });
      }
      write(phone, id, question.id, question.prompt, now);
    },
    dialogue(phone: Phone, now: number) {
      const view = viewOf(phone);
      const asking = visibleChatMessages(view).map((message) => questionDialogueView(view, message));
      const card = draw.one(asking.filter((each) => each?.requiresAnswer));
      if (card) write(phone, card.sessionId, card.stepId, card.prompt, now);
    },
    regret(phone: Phone, now: number) {
      const { person, regretted } = phone;
      const view = viewOf(phone);
      const given = draw.one(answers.filter((each) => each.by === person && !regretted.includes(each)));
      const message = view.messages.find(({ id }) => id === given?.card);
      const step = message && questionDialogueView(view, message);
      if (!given || !step || step.ready) return;
      regretted.push(given);
      if (draw.chance(0.5)) return write(phone, step.sessionId, step.stepId, step.prompt, now, given);
      const withdraws = { id: step.sessionId, cardId: step.stepId, person };
      phone.waiting.push({ type: 'MESSAGE_DELETE', id: message.id, withdraws });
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
      const { find, whole } = dialogues[by === 'me' ? 'partner' : 'me'];
      expect([find(text).length, whole.includes(text)]).toEqual(open ? [1, true] : [0, false]);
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
      taskId: draw.one(questions)?.id ?? '',
      createdAt: start,
      completedBy: [],
      answers: {},
    };
    shared = { ...shared, dailyTasks: { ...shared.dailyTasks, [day]: task } };
    for (let minute = 0; minute < 10; minute += 1) {
      const phone = draw.one(phones) as Phone;
      draw.one(Object.values(ways))?.(phone, start + minute * 60_000);
      // One of them is nearly always a day late.
      if (draw.chance(phone.person === 'me' ? 0.7 : 0.1)) meet(phone);
      check();
    }
  }

  return { evening, story };
}

test.each(Array.from({ length: Number(process.env.WEEKS ?? 12) }, (_, index) => `${index}`))(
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
