import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { authorNames } from '@/domain/pair/persons';
import type { Wish } from '@/domain/records/wishes';
import { useApp } from '@/store/storeContext';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { NotSaved } from '@/ui/sync/NotSaved';
import { C } from '@/ui/tokens';
import { useWishPreview } from './useWishPreview';
import { WishImage } from './WishImage';
import { wishByline } from './wishByline';

type Props = { wish: Wish; onOpen: () => void; style?: StyleProp<ViewStyle> };

export function WishCard({ wish, onOpen, style }: Props) {
  const { activePerson, selfName, partnerName } = authorNames(useApp().state);
  useWishPreview(wish);
  return (
    <Card onPress={onOpen} style={[styles.card, style]}>
      <View style={styles.row}>
        <WishImage wish={wish} thumbnail fulfilled={wish.done} style={styles.cover} />
        <View style={styles.texts}>
          <Txt size={16} weight="semi" lines={2} style={styles.title}>
            {wish.title}
          </Txt>
          <Txt size={12} color={C.muted} lines={1}>
            {wishByline({ activePerson, selfName, partnerName }, wish)}
          </Txt>
          <NotSaved records={[`wish:${wish.id}`]} />
        </View>
      </View>
      <QuietCardFinish radius={18} />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: 18 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 12 },
  cover: { width: 64, height: 64, borderRadius: 32 },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  title: { lineHeight: 22 },
});
