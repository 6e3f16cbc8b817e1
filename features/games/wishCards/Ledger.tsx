/*
 * Lets the players correct the score in three ways: add a fixed gain, set a new total, or hand
 * points over. All three work on `target`, the player picked at the top. The page keeps only this
 * choice and the two typed texts. The score itself comes in through `points` and changes leave
 * through `onMove`, so a new number appears once the parent passes it down.
 */
import { useState } from 'react';
import { StyleSheet } from 'react-native';
import type { Person } from '@/domain/base/common';
import { otherPerson } from '@/domain/pair/persons';
import type { WishCardMove } from '@/store/actions';
import { canTransfer, MOST_POINTS } from '@/store/games/wishCardGame';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { PointsField } from './PointsField';
import { SidePage } from './SidePage';
import { typedPoints } from './wishSession';

type Props = {
  points: Record<Person, number>;
  name: (person: Person) => string;
  onMove: (move: WishCardMove) => void;
  onClose: () => void;
};

/** The page on which the players change the score by hand. Only games with the deck «Табу» have it. */
export function Ledger({ points, name, onMove, onClose }: Props) {
  // For a transfer, the picked player is the one who pays, and `otherPerson(target)` receives.
  const [target, setTarget] = useState<Person>('me');
  const [scoreText, setScoreText] = useState('');
  const [amountText, setAmountText] = useState('');
  // NaN while the text gives no number, which keeps the save button disabled. The amount below is
  // judged by `canTransfer` instead, which also takes the payer's points into account.
  const score = typedPoints(scoreText);
  const amount = typedPoints(amountText);
  // Sends the new total, not the difference: a gain of 3 at 12 points goes out as 15. A total
  // above `MOST_POINTS` is cut to that limit, both for a gain and for a typed score.
  const setPoints = (to: number) => onMove({ move: 'set-points', target, points: Math.min(to, MOST_POINTS) });
  return (
    <SidePage title="Баллы игры" button="Готово" onClose={onClose}>
      <Txt color={C.muted}>
        Здесь только игровые баллы. За победу в раунде можно добавить +3; за откуп или договорённое желание –
        передать баллы партнёру. После выхода новая партия начинается с нуля.
      </Txt>
      <Row style={styles.row}>
        {(['me', 'partner'] as const).map((person) => (
          <Button
            key={person}
            title={`${name(person)} · ${points[person]}`}
            variant={person === target ? 'primary' : 'secondary'}
            onPress={() => {
              setTarget(person);
              // The typed score was meant for the player picked before, so it is emptied. The
              // amount to hand over stays, and is tested against the new payer on the next render.
              setScoreText('');
            }}
            style={styles.share}
          />
        ))}
      </Row>
      <Row style={styles.row}>
        {[2, 3, 4].map((gain) => (
          <Button
            key={gain}
            title={`+${gain}`}
            variant="secondary"
            onPress={() => setPoints(points[target] + gain)}
            style={styles.share}
          />
        ))}
      </Row>

      <Txt role="heading" size={20} weight="serif" style={styles.heading}>
        Уточнить счёт
      </Txt>
      <PointsField
        aria-label="Новый игровой счёт"
        placeholder="Сколько баллов должно быть?"
        value={scoreText}
        onChangeText={setScoreText}
      />
      <Button
        title="Сохранить счёт"
        variant="secondary"
        disabled={Number.isNaN(score)}
        onPress={() => {
          // The button is disabled for NaN, so a real number arrives here. This matters because
          // `Math.min` would pass NaN on.
          setPoints(score);
          setScoreText('');
        }}
      />

      <Txt role="heading" size={20} weight="serif" style={styles.heading}>
        {`${name(target)} → ${name(otherPerson(target))}`}
      </Txt>
      <PointsField
        aria-label="Сумма игровых баллов для передачи"
        placeholder="Сколько баллов передать?"
        value={amountText}
        onChangeText={setAmountText}
      />
      <Button
        title="Передать баллы"
        disabled={!canTransfer(points, target, amount)}
        onPress={() => {
          // The move names only the payer, since with two players the receiver follows from that.
          onMove({ move: 'transfer', from: target, amount });
          setAmountText('');
        }}
      />
    </SidePage>
  );
}

const styles = StyleSheet.create({
  row: { alignItems: 'stretch', gap: 8 },
  share: { flex: 1, paddingHorizontal: 10 },
  heading: { marginTop: 8 },
});
