import { StyleSheet } from 'react-native';
import type { Person } from '@/domain/base/common';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { TableGame } from '@/domain/records/games';
import { wagerWinner } from '@/store/games/gameWagers';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = {
  wager?: string;
  /** Null for a draw, undefined until the game is decided. */
  winner?: Person | null;
};

/** Who has lost, and what they owe. Nothing for a game without a wager. */
export function GameWagerResult({ wager, winner }: Props) {
  if (!wager || winner === undefined) return null;
  if (winner === null) return <Txt color={C.muted}>Ничья – никто не выполняет желание.</Txt>;
  return <Debt wager={wager} loser={otherPerson(winner)} />;
}

export function TableGameWagerResult({ game }: { game: TableGame }) {
  return <GameWagerResult wager={game.wager} winner={wagerWinner(game)} />;
}

function Debt({ wager, loser }: { wager: string; loser: Person }) {
  const { state } = useApp();
  return (
    <Card style={styles.card}>
      <Txt size={13} color={C.muted}>
        {`${memberName(state, loser)} выполняет желание:`}
      </Txt>
      <Txt size={17} weight="medium">
        {wager}
      </Txt>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { padding: 16, gap: 4, backgroundColor: C.orangeLight, borderWidth: 1, borderColor: C.orange },
});
