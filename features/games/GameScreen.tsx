import { useEffect } from 'react';
import { trackAnalyticsMaterial } from '@/cloud/analytics/deviceActivityAnalytics';
import { CatalogueActivityScreen } from '@/features/activities/scenarios/CatalogueActivityScreen';
import { useCatalogue } from '@/host/state/useCatalogue';
import { isTableGame } from '@/store/games/tableGameRules';
import { LegacyGameScreen } from './builtIn/LegacyGameScreen';
import type { GameScreenProps } from './common/gameScreenProps';
import { UnavailableActivity } from './common/UnavailableActivity';
import { afterPrefix } from './gameRoute';
import { GuessGameScreen } from './guess/GuessGameScreen';
import { TableGameScreen } from './table/TableGameScreen';

/** One game or activity, by its id. */
export function GameScreen(props: GameScreenProps) {
  const { id, active = true, onClose } = props;
  const material = useCatalogue().material(id);

  // The browser counts the views of its cards itself.
  const isBrowsed = props.browsing !== undefined;
  useEffect(() => {
    if (active && !isBrowsed) trackAnalyticsMaterial('game', `detail:${id}`, id);
  }, [id, active, isBrowsed]);

  // Once the pair could write games of their own here, and old messages still lead to it.
  if (id === 'builder') return <UnavailableActivity onClose={onClose} />;
  if (isTableGame(id))
    return <TableGameScreen key={`${id}:${props.sessionId ?? 'preview'}`} {...props} id={id} />;
  const collectionId = afterPrefix(id, 'guess:');
  if (collectionId !== undefined) {
    const { embedded, browsing } = props;
    return <GuessGameScreen {...{ collectionId, onClose, embedded, browsing, active }} />;
  }
  if (material) return <CatalogueActivityScreen {...props} material={material} />;
  return <LegacyGameScreen {...props} />;
}
