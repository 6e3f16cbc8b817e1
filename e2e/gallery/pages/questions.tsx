/*
 * Lists one question for each answer format, plus a task, and opens the chosen one over a store
 * held in memory. The exhibits are worked out once when the module loads; pressing a title stores
 * its key in open, which selects the screen to show. Answers go through the store's dispatch, and
 * the partner's through dispatchAsPartner, and the subscription then renders the page again with
 * the new view.
 */
import { useState, useSyncExternalStore } from 'react';
import { AccountContext, type AccountContextValue } from '@/cloud/account/useAccount';
import { doneAnswer } from '@/domain/activities/answers';
import { dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import type { PoolQuestion } from '@/domain/activities/questionCategories';
import { catalogueMaterial, catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import { catalogueQuestion } from '@/domain/recommendation/questionPool';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { ActivityBonusCelebration } from '@/features/activities/answers/ActivityBonusCelebration';
import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import {
  type Asked,
  newQuestionSession,
  questionSession,
} from '@/features/activities/questions/questionSession';
import { SingleAnswer } from '@/features/activities/questions/SingleAnswer';
import { SingleQuestionScreen } from '@/features/activities/questions/SingleQuestionScreen';
import { createScreenStore } from '@/host/testing/screenStore';
import { uid } from '@/store/newIds';
import { type Store, StoreContext } from '@/store/storeContext';
import { pairState } from '@/store/testing/pairState';
import { Button } from '@/ui/kit/Button';

/**
 * Builds the key that groups questions and also titles their buttons. Without an answerFormat, a
 * question with options and a photoCaption gives 'options, caption'; flags that are not set are
 * filtered out.
 */
const formatOf = (question: PoolQuestion) =>
  [
    question.answerFormat ?? (question.options ? 'options' : 'text'),
    question.answerSuggestions && 'suggestions',
    question.drawing && 'drawing',
    question.photoCaption && 'caption',
    question.textAlternative && 'or text',
    question.saveAnswerAsWish && 'wish',
    question.interaction,
  ]
    .filter(Boolean)
    .join(', ');

/**
 * Weighs each character of an option or suggestion ten times one of the prompt: a prompt of 40
 * characters with the options 'Да' and 'Нет' gives 40 + 10 * 5 = 90. The exhibits are sorted by
 * this in ascending order, and since a later entry of a Map replaces an earlier one with the same
 * key, the longest question of a format remains.
 */
const lengthOf = ({ prompt, options = [], answerSuggestions = [] }: PoolQuestion) =>
  prompt.length + 10 * [...options, ...answerSuggestions].join('').length;

/** The longest question of each format, and a task. */
const exhibits = new Map<string, Asked>(
  catalogueMaterials
    .flatMap(({ id }) => catalogueQuestion(id) ?? [])
    .sort((a, b) => lengthOf(a) - lengthOf(b))
    .map((question) => [formatOf(question), { question, activityKind: 'question' }]),
);
/**
 * The first task of the catalogue; its id and prompt are read at once, so the catalogue must not
 * be empty.
 */
const [task] = dailyTaskCatalog;
// Added after the questions, so it stands last in the list. The task is wrapped as a question,
// with ids derived from its own, because Asked carries a question in either case.
exhibits.set('task', {
  question: {
    id: `task-card:${task.id}`,
    prompt: task.prompt,
    category: 'care',
    sourceGameId: `task:${task.id}`,
  },
  activityKind: 'task',
  taskId: task.id,
  taskDay: '2026-02-14',
});

/**
 * Lives outside the component, so answers survive closing a screen and last until the page is
 * reloaded. Both people are adults in it.
 */
const store = createScreenStore(pairState({ profileAges: { me: 'adult', partner: 'adult' } }), {});
/**
 * The members of the app store that stay the same between renders; Questions joins them with the
 * current view.
 */
const ways = {
  deviceValues: store.deviceValues,
  dispatch: store.dispatch,
  toast() {},
  toastMessage: null,
  // Hands the answer back unchanged, with nothing to upload or wait for.
  resolveActivityAnswer: async (answer: string) => answer,
};

/**
 * Answers a card as the partner without opening it. The page offers this only for questions that
 * have no interaction.
 */
function partnerAnswers(asked: Asked) {
  // Read at the moment of the press, so a session begun earlier on this page is found.
  const { state } = store.view.get();
  const { id: cardId, options, answerFormat } = asked.question;
  // Joins the session already there for this card, so that both answers meet in one; a new id is
  // made only if there is none.
  const id = questionSession(state, asked, Date.now())?.id ?? uid();
  // The first option wins, if there are options. Otherwise an 'action' gets doneAnswer, and other
  // formats get the sentence.
  const answer =
    options?.[0] ?? (answerFormat === 'action' ? doneAnswer : 'Тот вечер у моря, когда пошёл дождь');
  // Comes before the answer, which refers to the session by the same id.
  store.dispatchAsPartner({
    type: 'SCENARIO_START',
    session: newQuestionSession(state, asked, id, Date.now()),
  });
  store.dispatchAsPartner({ type: 'SCENARIO_ANSWER', id, cardId, person: 'partner', answer });
}

/** Every way to answer a question. The store takes each answer at once, as if a server had confirmed it. */
export default function Questions() {
  const view = useSyncExternalStore(store.view.subscribe, store.view.get);
  // Holds a key of exhibits, or 'bonus' or 'adult' for the two extra buttons; undefined means
  // nothing is open.
  const [open, setOpen] = useState<string>();
  const close = () => setOpen(undefined);
  const asked = open ? exhibits.get(open) : undefined;
  const app: Store = { ...view, ...ways };
  // The profile takes the gender that the open question asks for, so the question meets a fitting
  // respondent. It is undefined while no material matches.
  const gender = catalogueMaterial(asked?.question.id)?.respondentGender;
  return (
    <AccountContext value={{ snapshot: { profile: { gender } } } as AccountContextValue}>
      <StoreContext value={app}>
        <Showcase>
          {[...exhibits].map(([name, card]) => (
            <Exhibit key={name} name={card.question.id} row>
              <Button compact title={name} variant="secondary" onPress={() => setOpen(name)} />
              {!card.question.interaction && (
                <Button
                  compact
                  title={`Олег: ${name}`}
                  variant="ghost"
                  onPress={() => partnerAnswers(card)}
                />
              )}
            </Exhibit>
          ))}
          <Button title="Бонус" variant="secondary" onPress={() => setOpen('bonus')} />
          <Button title="18+" variant="secondary" onPress={() => setOpen('adult')} />
        </Showcase>
        {asked?.activityKind === 'question' && (
          <SingleQuestionScreen question={asked.question} onClose={close} />
        )}
        {asked?.activityKind === 'task' && (
          <ActivitySheet materialTitle={task.title} onClose={close}>
            <SingleAnswer {...asked} onClose={close} />
          </ActivitySheet>
        )}
        {open === 'adult' && <AdultContentConsentSheet onClose={close} />}
        <ActivityBonusCelebration visible={open === 'bonus'} onContinue={close} />
      </StoreContext>
    </AccountContext>
  );
}
