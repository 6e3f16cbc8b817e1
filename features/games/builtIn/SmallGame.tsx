/*
 * Picks the component that plays a small game and hands it the callbacks it uses. A custom game in
 * `own` goes before the id, and an id without a case gets nothing but a button that closes.
 */
import type { BuiltInGameId } from '@/domain/activities/builtInGames';
import type { CustomGame, TableGameId } from '@/domain/records/games';
import type { SessionGameId } from '@/store/games/scenarioCards';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { AliveGame } from './AliveGame';
import { BoldGame, ChallengeScenario } from './CountedDeck';
import { DrawScenario } from './DrawScenario';
import { GuideScenario } from './GuideScenario';
import type { GameBodyProps } from './gameBody';
import { StoryScenario } from './StoryScenario';

/**
 * What remains after the two other groups are taken out. A new id in this remainder stops `game
 * satisfies never` from compiling until the switch has a case for it.
 */
type SmallGameId = Exclude<BuiltInGameId, SessionGameId | TableGameId>;

type Props = GameBodyProps & { id: string; own?: CustomGame; active: boolean; onClose: () => void };

/** One of the small games that the partners play together on one phone. */
export function SmallGame({ id, own, active, onClose, finish, onStep }: Props) {
  // This has to stay before the switch: with `own` given, `id` isn't looked at.
  if (own) return <ChallengeScenario game={own} finish={finish} />;
  // The cast checks nothing at run time. `id` can still be any string, so the default case has to
  // draw something.
  const game = id as SmallGameId;
  switch (game) {
    case 'draw':
      return <DrawScenario finish={finish} />;
    case 'story':
      return <StoryScenario finish={finish} />;
    case 'guide':
      return <GuideScenario finish={finish} />;
    case 'alive':
      return <AliveGame active={active} finish={finish} onStep={onStep} />;
    case 'flirt':
    case 'dare':
      return <BoldGame mode={game} finish={finish} onStep={onStep} />;
    default:
      // A game that this version doesn't know, because it comes from a newer one.
      game satisfies never;
      return (
        <ActivityActions>
          <Button title="Закрыть" onPress={onClose} />
        </ActivityActions>
      );
  }
}
