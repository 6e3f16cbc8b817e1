/*
 * Lists the bookmarked activities in a full sheet, each as a card with icon, title, detail and
 * tone badge. The rows come from favouriteRows, which leaves out what this person may not open,
 * and a press hands the stored favourite back to the parent. What is opened then comes back in as
 * the overlay.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAccount, useHasPartner } from '@/cloud/account/useAccount';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { FavoriteActivity } from '@/domain/records/preferences';
import { useCatalogue } from '@/host/state/useCatalogue';
import { favoriteKey } from '@/store/favourites';
import { useApp } from '@/store/storeContext';
import { Icon, iconName } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { EmptyScreen } from '@/ui/kit/EmptyScreen';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { C, GROWTH } from '@/ui/tokens';
import { ActivityTone } from './ActivityTone';
import { favouriteRows } from './favouriteRows';

type Props = {
  visible: boolean;
  onClose: () => void;
  onOpen: (item: FavoriteActivity) => void;
  /** What was opened from the sheet, and lies over it. */
  overlay?: ReactNode;
};

/** What the pair has bookmarked, for either of them to start again. */
export function FavoritesSheet({ onOpen, ...sheet }: Props) {
  const hasPartner = useHasPartner();
  return (
    <Sheet {...sheet} full title="Избранное" contentStyle={styles.list}>
      {hasPartner && <Txt color={C.muted}>Общий список для вас двоих.</Txt>}
      <Favourites onOpen={onOpen} />
    </Sheet>
  );
}

function Favourites({ onOpen }: Pick<Props, 'onOpen'>) {
  const { state } = useApp();
  const worded = useGenderText();
  // Undefined as long as there is no account snapshot or no profile in it. The rows are then
  // worked out without a gender.
  const gender = useAccount().snapshot?.profile?.gender;
  const rows = useCatalogue().read(() => favouriteRows(state, gender));
  // Counts the rows, not the stored favourites. Someone whose favourites are all filtered out
  // therefore sees the same hint as someone who has none.
  if (rows.length === 0) {
    return (
      <EmptyScreen note="Открой активность и выбери в её меню «В избранное». У свиданий для этого есть закладка вверху." />
    );
  }
  // The key is made from the favourite itself, since two activities may share a title. Only the
  // title is adapted to the reader's gender; the detail is shown as it is.
  return rows.map(({ item, title, detail, icon, tier }) => (
    <Card key={favoriteKey(item)} onPress={() => onOpen(item)}>
      <Row style={styles.row}>
        <Icon name={iconName(icon)} size={22} color={C.orange} />
        <View style={styles.texts}>
          <Txt size={17} weight="serif" maxFontSizeMultiplier={GROWTH.heading}>
            {worded(title)}
          </Txt>
          <Txt size={12} color={C.muted}>
            {detail}
          </Txt>
        </View>
        <ActivityTone tier={tier} />
      </Row>
    </Card>
  ));
}

const styles = StyleSheet.create({
  list: { gap: 10 },
  row: { gap: 14, padding: 16 },
  texts: { flex: 1, gap: 3 },
});
