/*
 * Shows a bookmark button for one activity, filled and orange while the store counts it among the
 * favourites.
 */
import type { FavoriteActivity } from '@/domain/records/preferences';
import { isActivityFavorite } from '@/store/favourites';
import { useApp } from '@/store/storeContext';
import { CircleButton } from '@/ui/kit/CircleButton';
import { C } from '@/ui/tokens';

/** The label says what a press will do, and not whether the activity is saved now. */
export const favoriteLabel = (saved: boolean) => (saved ? 'Убрать из избранного' : 'В избранное');

export function ActivityFavoriteButton({ item }: { item: FavoriteActivity }) {
  const { state, dispatch } = useApp();
  const saved = isActivityFavorite(state, item);
  // The action names the wanted state instead of asking for a flip, so two presses before the next
  // render both ask for the same thing.
  return (
    <CircleButton
      icon={saved ? 'bookmark-filled' : 'bookmark'}
      color={saved ? C.orange : C.ink}
      label={favoriteLabel(saved)}
      selected={saved}
      stopPropagation
      onPress={() => dispatch({ type: 'ACTIVITY_FAVORITE_TOGGLE', item, on: !saved })}
    />
  );
}
