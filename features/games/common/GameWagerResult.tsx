import { StyleSheet } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { Person } from '@/domain/base/common';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { tableGameWinner } from '@/store/games/gameWagers';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

/** Who has lost, and what they owe. */
export function GameWagerResult({ wager, winner }: { wager: string; winner: Person }) {
  const { state } = useApp();
  const loser = otherPerson(winner);
  const worded = useGenderText(loser, 'answer');
  return (
    <Card style={styles.card}>
      <Txt size={13} color={C.muted}>
        {`${memberName(state, loser)} выполняет желание:`}
      </Txt>
      <Txt size={17} weight="medium">
        {worded(wager)}
      </Txt>
    </Card>
  );
}

/** Nothing for a game without a wager, or before it is decided. */
export function TableGameWagerResult({ game }: { game: TableGame }) {
  const winner = tableGameWinner(game);
  if (!game.wager || winner === undefined) return null;
  if (winner === null) return <Txt color={C.muted}>Ничья – никто не выполняет желание.</Txt>;
  return <GameWagerResult wager={game.wager} winner={winner} />;
}

const styles = StyleSheet.create({
  card: { padding: 16, gap: 4, backgroundColor: C.orangeLight, borderWidth: 1, borderColor: C.orange },
});
