/*
 * Leads through three stages in one sheet: an intro, the questions, and the results. `started`
 * moves it past the intro, and `editing` from `useQuestionnaire` then decides between questions
 * and results. The form object holds index, answer and saving state, and passes through `Question`
 * to `AnswerPanel`, whose changes go back into it. The results are read from the pair's state
 * through `answersOf`, not from the form.
 */
import { Image, StyleSheet, View } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { isMinorAmong } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import { myNuancesTitle } from '@/domain/questionnaire/questionnaire';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { ActivityCardFontProvider } from '@/features/activities/frame/ActivityCardFontProvider';
import { useNow } from '@/platform/running/useNow';
import { usePlace, useUnfinished } from '@/platform/views/coveringWindows';
import { currentMood } from '@/store/moods/currentMood';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { ActivityNavigation } from '@/ui/activity/activityContexts';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import { mascotArt } from '@/ui/icons/mascotArt';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';
import { AnswerPanel } from './AnswerPanel';
import { Answers } from './Answers';
import { answersOf, introFor, questionCard, questionNavigation } from './questionCards';
import { type Questionnaire, useQuestionnaire } from './useQuestionnaire';

type Props = {
  onClose: () => void;
  /** Has to open the cards selected for today, or first ask for the person's mood if they haven't told it today. */
  onContinue: () => void;
};

/** High enough to show all options of a question at once. On a low screen the card above them gets smaller for it. */
const ANSWERS_HEIGHT = 262;
/** The height below the intro's card, for a single button. */
const BUTTON_HEIGHT = 120;

/** "Мои тонкости": an intro, three questions, and the answers of both side by side. */
export function MyNuancesSheet({ onClose, onContinue }: Props) {
  const { state } = useApp();
  const { profile, pair } = useAccount().snapshot ?? {};
  // Decides just the title of the last button. What happens after the press is up to `onContinue`.
  const hasMood = currentMood(state, state.activePerson, useNow()) !== null;
  const form = useQuestionnaire();
  // Separate from `editing`, so the intro comes first even if there are saved answers or a draft.
  const [started, setStarted] = usePlace('questionnaire', false);

  const { own, editing, saving, saveError } = form;
  const partner = otherPerson(state.activePerson);
  // The names in the state are stored from the side of 'me'. If the active person is 'partner',
  // the other one is 'me', whose name is `selfName`.
  const partnerName = partner === 'me' ? state.selfName : state.partnerName;
  // True for the intro and for the questions, which share the card layout. It turns false when the
  // sheet is started and no longer being edited.
  const cards = !started || editing;
  // Neither the intro nor the results count as unfinished, so the work to protect begins with the
  // first question.
  useUnfinished(() => started && editing);
  // Also needs saved answers of one's own. Without them neither the results nor their footer are
  // drawn.
  const results = !cards && own;
  const withMinor = isMinorAmong(state);

  // False outside the results, so the sheet has no footer while cards are shown. Editing is
  // blocked during a save, so that the form doesn't change under it.
  const footer = results && (
    <View style={styles.footer}>
      <Button variant="secondary" opaque title="Изменить свои ответы" disabled={saving} onPress={form.edit} />
      <Button prominent title={hasMood ? 'Открыть подборку' : 'Выбрать настроение'} onPress={onContinue} />
    </View>
  );
  // The response height follows the stage: 120 for the intro's button, 262 for the options, and
  // none for the results. The loading overlay gives way as soon as a save fails, because the retry
  // button lies beneath it.
  return (
    <ActivityCardFontProvider>
      <Sheet
        visible
        full
        portrait
        title={myNuancesTitle}
        activityCards={cards}
        stableActivity={cards}
        activityChrome={cards}
        activityResponseHeight={started ? (editing ? ANSWERS_HEIGHT : undefined) : BUTTON_HEIGHT}
        footer={footer}
        onClose={onClose}
      >
        <LoadingOverlay visible={saving && !saveError}>
          <View style={cards ? styles.cards : styles.results}>
            {!started && (
              <Intro
                partnerName={pair?.partner?.nickname || partnerName}
                action={own ? 'Посмотреть ответы' : form.hasDraft ? 'Продолжить' : 'Начать'}
                onStart={() => setStarted(true)}
              />
            )}
            {started && editing && <Question form={form} gender={profile?.gender} withMinor={withMinor} />}
            {results && (
              <>
                {form.queued && <Waiting />}
                <Thanks />
                <Answers
                  own={answersOf(state, state.activePerson, profile?.gender)}
                  partner={answersOf(state, partner, pair?.partner?.gender)}
                  partnerName={partnerName}
                  withMinor={withMinor}
                />
              </>
            )}
          </View>
        </LoadingOverlay>
      </Sheet>
    </ActivityCardFontProvider>
  );
}

function Intro({
  partnerName,
  action,
  onStart,
}: {
  partnerName: string;
  /**
   * The sheet picks it in a fixed order: saved answers lead to "view", else a draft leads to
   * "continue", else it says "start". A draft beside saved answers therefore isn't mentioned.
   */
  action: string;
  /**
   * Only leaves the intro. Which question or result follows depends on the form's state.
   */
  onStart: () => void;
}) {
  return (
    <>
      <ActivityPromptCard
        title="Расскажи немного о себе"
        description={introFor(partnerName)}
        textAlign="center"
        titleFontLimit={32}
        category="discover"
        hideCategory
        showFooter={false}
        dragOnly
      />
      <ActivityActions>
        <Button title={action} onPress={onStart} />
      </ActivityActions>
    </>
  );
}

type QuestionProps = { form: Questionnaire; gender?: string | null; withMinor: boolean };

/**
 * Connects the form with its controls: `update` takes changes, `advance` goes on or saves, and
 * `retry` repeats a failed save.
 */
function Question({ form, gender, withMinor }: QuestionProps) {
  const { own, index, answer, saving } = form;
  const card = questionCard(index);
  // Given to the context as well as to the card's progress, so both show the same position.
  const navigation = questionNavigation(form);
  // An index without a card draws nothing. The check comes after all values are computed and
  // guards the spread of `card` below.
  if (!card) return null;
  // The key on `AnswerPanel` remounts it for another question, so nothing local, such as a text
  // field's state, moves along. `dragOnly` is lifted once there are saved answers and no save is
  // running.
  return (
    <ActivityNavigation value={navigation}>
      <ActivityPromptCard
        {...card}
        titleFontLimit={26}
        hideCategory
        progress={navigation.progress}
        compactProgress
        showFooter={false}
        dragOnly={!own || saving}
      />
      <AnswerPanel
        key={index}
        index={index}
        answer={answer}
        gender={gender}
        withMinor={withMinor}
        disabled={saving}
        error={form.saveError}
        onChange={form.update}
        onNext={form.advance}
        onRetry={form.retry}
      />
    </ActivityNavigation>
  );
}

/**
 * Shown above the results while the form is queued: one's own answers are visible here before the
 * partner can get them. `aria-live` has the notice read out without taking the focus.
 */
function Waiting() {
  return (
    <Txt aria-live="polite" size={13} color={C.muted}>
      Ответы ожидают отправки. Они появятся у партнёра после сохранения.
    </Txt>
  );
}

function Thanks() {
  return (
    <Card style={styles.thanks}>
      <Image aria-hidden source={mascotArt.hug} resizeMode="contain" style={styles.mascot} />
      <View style={styles.words}>
        <Txt size={22} weight="serif">
          Будь собой.
        </Txt>
        <Txt color={C.muted}>Kerno подберёт активности для вас настоящих.</Txt>
      </View>
    </Card>
  );
}

/**
 * `cards` fills the sheet and centres its content, while `results` is as high as its list of
 * answers.
 */
const styles = StyleSheet.create({
  cards: { flex: 1, justifyContent: 'center' },
  results: { gap: 10 },
  footer: { gap: 8 },
  thanks: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    backgroundColor: C.orangeLight,
  },
  mascot: { width: 96, height: 96 },
  words: { flex: 1 },
});
