/*
 * Shows one mood proposal and lets the two move it along. The card finds the proposal by its id,
 * resolves its material and works out whether it has gone stale; Standing then picks the part that
 * fits the status. Those parts change nothing themselves: they dispatch MOOD_RESPOND, MOOD_CONFIRM
 * or MOOD_FEEDBACK with the proposal's id, and the card shows what the store holds afterwards. The
 * frame and the dismiss button come from SuggestionCard.
 */
import { useContext } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { TextGenderContext, useGenderText } from '@/cloud/account/useGenderText';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { moodProposalKey } from '@/domain/dialogue/messages';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { MaterialReference, MoodProposal } from '@/domain/records/moods';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useNow } from '@/platform/running/useNow';
import { resolveMoodMaterial } from '@/store/moods/moodMaterials';
import { isMoodProposalCurrent, isOpenProposal } from '@/store/moods/moodProposals';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Chip } from '@/ui/kit/Chip';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import { SuggestionCard } from './SuggestionCard';

type Props = {
  id: string;
  onOpenMaterial: (reference: MaterialReference) => void;
  /** Opens the sheet in which the reader chooses their own mood. */
  onChoose: () => void;
};

/** One partner's proposal to do something that fits both moods, with the answer to it and what can be done next. */
export function MoodProposalCard({ id, onOpenMaterial, onChoose }: Props) {
  const { state } = useApp();
  const now = useNow();
  const catalogue = useCatalogue();
  const worded = useGenderText();
  // The proposal is looked up in the store on every render, so the card follows its present
  // status. An unknown id renders nothing, and the hooks stand above that return because React
  // needs them in the same order each time.
  const proposal = state.moodProposals.find((each) => each.id === id);
  if (!proposal) return null;

  // Without a material the card shows only a note that it is unavailable. Standing is left out
  // then, so the proposal can't be answered or confirmed from here.
  const material = catalogue.read(() => resolveMoodMaterial(state, proposal.material, now));
  // Only an open proposal can go stale, so one that is over keeps the status it ended with. A
  // stale one reaches Standing as a copy with the status 'expired'; the record in the store stays
  // as it is.
  const stale =
    isOpenProposal(proposal) && !catalogue.read(() => isMoodProposalCurrent(state, proposal, now));
  return (
    <SuggestionCard
      suggestionKey={moodProposalKey(id)}
      icon={proposal.status === 'completed' ? 'check-circle' : 'send'}
      title={`${memberName(state, proposal.by)} предлагает`}
      dismissLabel="Скрыть приглашение в активность"
    >
      {material ? (
        <>
          <Pressable
            role="button"
            aria-label={`Открыть материал ${worded(material.title)}`}
            onPress={() => onOpenMaterial(proposal.material)}
            style={styles.material}
          >
            <Txt size={16} weight="serif" style={styles.title}>
              {worded(material.title)}
            </Txt>
            <Icon name="arrow-up-right" size={18} />
          </Pressable>
          <Standing proposal={stale ? { ...proposal, status: 'expired' } : proposal} onChoose={onChoose} />
        </>
      ) : (
        <>
          <Txt>Материал недоступен</Txt>
          <Line text="Выберите другой общий материал." />
        </>
      )}
    </SuggestionCard>
  );
}

type StandingProps = { proposal: MoodProposal; onChoose: () => void };

/**
 * The status 'expired' may come from the store or from the copy that the card makes of a stale
 * proposal, and both lead to choosing a mood again. Any status without a case of its own falls to
 * the default line.
 */
function Standing({ proposal, onChoose }: StandingProps) {
  switch (proposal.status) {
    case 'expired':
      return (
        <>
          <Line text="Настроение изменилось. Выберите заново." />
          <Button variant="ghost" compact title="Обновить предложение" onPress={onChoose} />
        </>
      );
    case 'pending':
      return <Pending proposal={proposal} onChoose={onChoose} />;
    case 'accepted':
      return <Accepted {...proposal} />;
    case 'completed':
      return <Completed {...proposal} />;
    case 'declined':
      return <Line text="Сегодня без этого." />;
    default:
      return <Line text="Ищем другой вариант." />;
  }
}

/**
 * The one who made the proposal only sees that an answer is awaited; the other gets the three
 * buttons. At a font scale of 1 the buttons need 3 × 84 + 2 × 6 = 264 points to stand in one row,
 * at 1.5 they need 3 × 126 + 12 = 390, and they wrap where the card is narrower.
 */
function Pending({ proposal: { id, by, preparationBy }, onChoose }: StandingProps) {
  const { state, dispatch } = useApp();
  const { partnerGender } = useContext(TextGenderContext);
  // This width makes the buttons stand one below the other when the phone shows large letters.
  const answer = [styles.answer, { minWidth: 84 * useWindowDimensions().fontScale }];
  const respond = (response: 'accepted' | 'alternative' | 'declined') =>
    dispatch({ type: 'MOOD_RESPOND', id, response });
  // Asking for another option takes two steps: the answer is recorded, and the sheet opens for a
  // new choice of mood. The plain answers do only the first.
  const askForAnother = () => {
    respond('alternative');
    onChoose();
  };
  return (
    <>
      {preparationBy && <Line text={`Подготовку берёт ${memberName(state, preparationBy)}, если захочет.`} />}
      {by === state.activePerson ? (
        <Line text={voice.waitingForAnswer(memberName(state, otherPerson(by)), partnerGender)} />
      ) : (
        <View style={styles.choices}>
          <Button compact title="Принять" style={answer} onPress={() => respond('accepted')} />
          <Button compact variant="ghost" title="Другой вариант" style={answer} onPress={askForAnother} />
          <Button
            compact
            variant="ghost"
            title="Не сейчас"
            style={answer}
            onPress={() => respond('declined')}
          />
        </View>
      )}
    </>
  );
}

/**
 * Each of the two confirms separately, and the button stays until the reader's own name is in
 * confirmedBy. With ['me'] the reader 'me' sees a tick at their own name, a circle at the
 * partner's and no button, while the partner still has the button.
 */
function Accepted({ id, confirmedBy }: MoodProposal) {
  const { state, dispatch } = useApp();
  return (
    <>
      <Line text="Принято · ещё не выполнено. После опыта подтвердите участие." />
      <View style={[styles.choices, styles.marks]}>
        {(['me', 'partner'] as const).map((person) => (
          <Txt key={person} size={12} color={confirmedBy.includes(person) ? C.success : C.muted}>
            {`${confirmedBy.includes(person) ? '✓' : '○'} ${memberName(state, person)}`}
          </Txt>
        ))}
      </View>
      {!confirmedBy.includes(state.activePerson) && (
        <Button
          compact
          title="Подтвердить своё участие"
          onPress={() => dispatch({ type: 'MOOD_CONFIRM', id })}
        />
      )}
    </>
  );
}

/**
 * The const assertion keeps 'repeat' and 'different' as literal types for the dispatch. A third
 * choice would also need its own wording in Completed, where anything but 'repeat' reads as trying
 * something else.
 */
const feedbackChoices = [
  ['repeat', 'Повторим'],
  ['different', 'Попробуем другое'],
] as const;

function Completed({ id }: MoodProposal) {
  const worded = useGenderText();
  const { state, dispatch } = useApp();
  // Holds the feedback of both partners on this proposal. The list below uses the person as its
  // key, so it relies on at most one entry for each person.
  const feedback = state.moodFeedback.filter(({ proposalId }) => proposalId === id);
  // Undefined until the reader has chosen, and then no chip is selected. The chips stay pressable
  // afterwards, so a choice can be sent again.
  const own = feedback.find(({ person }) => person === state.activePerson);
  return (
    <>
      <Line text={worded('Оба подтвердили.')} />
      <View style={styles.choices}>
        {feedbackChoices.map(([choice, title]) => (
          <Chip
            key={choice}
            title={title}
            selected={own?.choice === choice}
            onPress={() => dispatch({ type: 'MOOD_FEEDBACK', id, choice })}
          />
        ))}
      </View>
      {feedback.map(({ person, choice }) => (
        <Line
          key={person}
          text={`${memberName(state, person)}: ${choice === 'repeat' ? 'повторим' : 'попробуем другое'}`}
        />
      ))}
    </>
  );
}

function Line({ text }: { text: string }) {
  return (
    <Txt size={12} color={C.sageDark}>
      {text}
    </Txt>
  );
}

const styles = StyleSheet.create({
  material: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 36 },
  title: { flex: 1, lineHeight: 22 },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  answer: { flex: 1, paddingHorizontal: 4 },
  marks: { columnGap: 16 },
});
