/*
 * Shows a running game of truth or dare and, as a separate component, the buttons that move it on.
 * The two exported components pass nothing to each other: a typed answer lives in the store under
 * `tableDraftKey(game)`, where the field writes it and the buttons read it. While no card is
 * drawn, the player who may move picks a kind, which dispatches `TABLE_GAME_DRAW`. Once
 * `truth.card` is set, the buttons dispatch `TABLE_GAME_NEXT`. Both moves are offered only if
 * `canPlayTable` allows them for the active person of this phone.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { memberName } from '@/domain/pair/persons';
import type { TableGame, TruthOrDareGame, TruthOrDareHistoryEntry } from '@/domain/records/games';
import { keyboard } from '@/platform/input/keyboard';
import { canPlayTable, moveReference, tableDraftKey } from '@/store/games/tableGameRules';
import { useActivityDraft, useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Row } from '@/ui/kit/Row';
import { SectionTitle } from '@/ui/kit/SectionTitle';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { TurnHeading } from './TurnHeading';

// Nobody can start this game any more, but a pair that is in the middle of one plays it to its end.

type Props = { game: TableGame; truth: TruthOrDareGame };

/**
 * The keys are the kinds of cards, so one table labels the drawn card, the two choices and the
 * entries of the history.
 */
const kindNames = { truth: 'Правда', dare: 'Действие' };

/** Whether the player types an answer to the card that was drawn. On one phone, players answer aloud. */
const inWriting = ({ game, truth }: Props) => game.mode === 'two-devices' && truth.card?.kind === 'truth';

export function TruthOrDare({ game, truth }: Props) {
  const { state, dispatch } = useApp();
  // The card speaks to the player whose turn it is, who need not be the active person of this
  // phone.
  const worded = useGenderText(truth.turn);
  const mayMove = canPlayTable(game, state.activePerson);
  // A drawn card holds only its kind and index, and the text is looked up: kind 'dare' with index
  // 4 shows `cards.dare[4]`. The history is looked up in the same lists, so their order has to
  // stay the same as long as the game exists.
  const { card, cards, history } = truth;
  return (
    <View style={styles.column}>
      <TurnHeading game={game} />
      {card && (
        <Card style={styles.card}>
          <Txt size={13} weight="medium" color={C.sageDark}>
            {`${kindNames[card.kind]} · 18+`}
          </Txt>
          <Txt size={22} weight="serif">
            {worded(cards[card.kind][card.index])}
          </Txt>
        </Card>
      )}
      {mayMove && inWriting({ game, truth }) && <AnswerField draftKey={tableDraftKey(game)} />}
      {!card && mayMove && (
        <Row style={styles.kinds}>
          {(['truth', 'dare'] as const).map((kind) => (
            <Button
              key={kind}
              title={kindNames[kind]}
              variant={kind === 'truth' ? 'primary' : 'secondary'}
              onPress={() => dispatch({ type: 'TABLE_GAME_DRAW', ...moveReference(game), kind })}
              style={styles.kind}
            />
          ))}
        </Row>
      )}
      {!card && !mayMove && (
        <Txt color={C.muted} style={styles.centred}>
          Партнёр выбирает карточку.
        </Txt>
      )}
      {history.length > 0 && <SectionTitle title="Ваши ходы" />}
      {history
        .map((entry, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the history only grows at its end
          <Played key={place} entry={entry} name={memberName(state, entry.by)} cards={cards} />
        ))
        .reverse()}
    </View>
  );
}

/**
 * The field keeps no text of its own: each change goes out as `QUESTION_DRAFT` and comes back
 * through `useActivityDraft`. The prop is passed as `draftKey` because React reserves the name
 * `key` for itself.
 */
function AnswerField({ draftKey: key }: { draftKey: string }) {
  const { state, dispatch } = useApp();
  return (
    <GlassInput
      multiline
      aria-label="Твой ответ"
      placeholder="Твой ответ"
      maxLength={3000}
      value={useActivityDraft(key)}
      onChangeText={(text) => dispatch({ type: 'QUESTION_DRAFT', key, person: state.activePerson, text })}
      style={areaStyle}
    />
  );
}

type PlayedProps = { entry: TruthOrDareHistoryEntry; name: string; cards: TruthOrDareGame['cards'] };

function Played({ entry: { kind, index, by, answer, skipped }, name, cards }: PlayedProps) {
  // Worded for the person who played this entry, not for the one whose turn it is now.
  const worded = useGenderText(by);
  // A missing or empty answer falls back to a text for the kind of card. For a skipped entry this
  // value isn't shown, since `skipped` is tested first below.
  const done = answer || (kind === 'dare' ? 'Сделано' : 'Ответили вслух');
  return (
    <Card style={styles.played}>
      <Txt size={13} color={C.sageDark}>{`${name} · ${kindNames[kind]}`}</Txt>
      <Txt size={15}>{worded(cards[kind][index])}</Txt>
      <Txt weight="medium" color={skipped ? C.muted : C.ink}>
        {skipped ? 'Пропущено' : done}
      </Txt>
    </Card>
  );
}

export function TruthOrDareButtons({ game, truth, onFinish }: Props & { onFinish: () => void }) {
  const { state, dispatch } = useApp();
  // Trimmed before it is tested, so an answer made only of spaces counts as empty and leaves the
  // answer button disabled.
  const answer = useActivityDraft(tableDraftKey(game)).trim();
  const written = inWriting({ game, truth });
  const next = (how?: { skip: true }) => {
    keyboard.dismiss();
    // Spreading an empty string adds nothing, so without a typed text the action has no `answer`
    // property at all. `how` adds `skip: true` when the card is skipped.
    dispatch({ type: 'TABLE_GAME_NEXT', ...moveReference(game), ...(answer && { answer }), ...how });
  };
  // The label for a card that needs no typed answer: a dare, or a truth that was answered aloud.
  const unwritten = truth.card?.kind === 'dare' ? 'Сделано' : 'Ответили';
  return (
    <View style={styles.buttons}>
      {truth.card && canPlayTable(game, state.activePerson) && (
        <>
          <Button
            title={written ? 'Ответить' : unwritten}
            disabled={written && !answer}
            onPress={() => next()}
          />
          <Button title="Пропустить" variant="ghost" onPress={() => next({ skip: true })} />
        </>
      )}
      <Button title="Закончить игру" variant="ghost" onPress={onFinish} />
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 14 },
  card: { padding: 22, gap: 10 },
  kinds: { gap: 10 },
  kind: { flex: 1 },
  centred: { textAlign: 'center' },
  played: { padding: 16, gap: 6 },
  buttons: { gap: 8 },
});
