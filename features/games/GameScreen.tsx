import { useEffect } from 'react';
import { trackAnalyticsMaterial } from '@/cloud/analytics/deviceActivityAnalytics';
import { CatalogueActivityScreen } from '@/features/activities/scenarios/CatalogueActivityScreen';
import { useCatalogue } from '@/host/state/useCatalogue';
import { LegacyGameScreen } from './builtIn/LegacyGameScreen';
import type { GameScreenProps } from './common/gameScreenProps';
import { UnavailableActivity } from './common/UnavailableActivity';
import { GuessGameScreen } from './guess/GuessGameScreen';
import { namedGame } from './namedGame';
import { TableGameScreen } from './table/TableGameScreen';

export function GameScreen(props: GameScreenProps) {
  const { id, active = true, onClose } = props;
  const material = useCatalogue().material(id);

  // The activity browser counts the views of its cards itself.
  const isBrowsed = props.browsing !== undefined;
  useEffect(() => {
    if (active && !isBrowsed) trackAnalyticsMaterial('game', `detail:${id}`, id);
  }, [id, active, isBrowsed]);

  const game = namedGame(id);
  switch (game.screen) {
    case 'gone':
      return <UnavailableActivity onClose={onClose} />;
    case 'table':
      return <TableGameScreen key={`${id}:${props.sessionId ?? 'preview'}`} {...props} id={game.id} />;
    case 'guess':
      return (
        <GuessGameScreen
          collectionId={game.collectionId}
          sessionId={game.sessionId}
          browsing={props.browsing}
          active={active}
          onClose={onClose}
        />
      );
    default:
      return material ? (
        <CatalogueActivityScreen {...props} material={material} />
      ) : (
        <LegacyGameScreen {...props} />
      );
  }
}
