import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { wishCover } from '@/domain/space/wishes';
import { WishImage } from '@/features/space/wishes/WishImage';
import { useApp } from '@/store/storeContext';
import { BOARD_DEFAULT_VIEW } from '@/store/wishes/boardGeometry';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { Icon } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';
import { BoardTable } from './BoardTable';
import { type PlacedWish, placedWishes, wishBoardPreview } from './boardLayout';

const TITLE = 'Доска желаний';
const PREVIEW_SIDE = 88;

/** The collage of wishes that the pair arranges together: a card with its miniature, which opens the board. */
export function WishBoard({ onAddWish }: { onAddWish: () => void }) {
  const { state, dispatch } = useApp();
  const { wishes, wishBoard, wishBoardView } = state;
  const [open, setOpen] = useState(false);
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const placed = placedWishes(wishBoard ?? [], wishes);
  // A cover that has just been placed is selected at once, but is in the state only a moment later. Until then this is
  // null.
  const selected = placed.some(({ wish }) => wish.id === selectedId) ? selectedId : null;

  const remove = (wishId: string) => {
    dispatch({ type: 'WISH_BOARD_REMOVE', wishId });
    setSelectedId(null);
  };
  return (
    <>
      <Card
        onPress={() => {
          setSelectedId(null);
          setOpen(true);
        }}
        style={styles.card}
      >
        <View style={styles.row}>
          <Miniature placed={placed} />
          <Txt size={19} weight="serif" style={styles.title}>
            {TITLE}
          </Txt>
          <Icon name="chevron-right" color={C.muted} />
        </View>
        <QuietCardFinish radius={18} />
      </Card>
      <Sheet
        visible={open}
        full
        scroll={false}
        title={TITLE}
        headerRight={
          selected !== null && (
            <CircleButton
              icon="trash-2"
              label="Убрать изображение с доски"
              onPress={() => remove(selected)}
            />
          )
        }
        onClose={() => setOpen(false)}
      >
        <BoardTable
          covered={wishes.filter((wish) => wishCover(wish))}
          placed={placed}
          savedView={wishBoardView ?? BOARD_DEFAULT_VIEW}
          selectedId={selected}
          onSelect={setSelectedId}
          onAddWish={onAddWish}
          dispatch={dispatch}
        />
      </Sheet>
    </>
  );
}

function Miniature({ placed }: { placed: PlacedWish[] }) {
  const places = wishBoardPreview(
    placed.map(({ item }) => item),
    PREVIEW_SIDE,
  );
  return (
    <View aria-hidden style={[styles.miniature, placed.length === 0 && styles.blank]}>
      {placed.length === 0 && <Icon name="layout" size={28} color={C.muted} />}
      {places.map(({ wishId, left, top, size, rotation }, index) => {
        const wish = placed[index]?.wish;
        const place = { left, top, width: size, height: size, transform: [{ rotate: `${rotation}deg` }] };
        return wish && <WishImage key={wishId} wish={wish} style={[styles.cover, place]} />;
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { borderRadius: 18 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 12 },
  title: { flex: 1 },
  miniature: { width: PREVIEW_SIDE, height: PREVIEW_SIDE, alignItems: 'center', justifyContent: 'center' },
  blank: { borderRadius: 12, backgroundColor: C.cardRaised },
  cover: { position: 'absolute', borderRadius: 5 },
});
