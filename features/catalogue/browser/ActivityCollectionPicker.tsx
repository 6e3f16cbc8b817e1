import { type Ref, useEffect, useRef, useState } from 'react';
import { type ScrollView, StyleSheet, View, type ViewProps } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { useCatalogue } from '@/host/state/useCatalogue';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { ROW_REACH, sheetRow, sheetRows } from '@/ui/kit/sheetRow';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

type Props = {
  selectedId?: string;
  closeHandle?: Ref<SheetCloseHandle>;
  onClose: () => void;
  onSelect: (collectionId: string) => void;
};

/** How much of the list is to be seen above the selected collection when the picker opens. */
const LEAD = 120;

/** All collections by category. Adult ones are listed for everybody, since only their cards need to be hidden. */
export function ActivityCollectionPicker({ selectedId, closeHandle, onClose, onSelect }: Props) {
  const catalogue = useCatalogue();
  const groups = catalogue.categories
    .map((category) => ({ category, collections: catalogue.categoryCollections(category.id) }))
    .filter(({ collections }) => collections.length > 0);

  // The list is several screens long, so it opens at the selected collection.
  const scroll = useRef<ScrollView>(null);
  const [groupTop, setGroupTop] = useState<number>();
  const [rowTop, setRowTop] = useState<number>();
  useEffect(() => {
    if (groupTop === undefined || rowTop === undefined) return;
    scroll.current?.scrollTo({ y: Math.max(0, groupTop + rowTop - LEAD), animated: false });
  }, [groupTop, rowTop]);

  return (
    <Sheet visible title="Что хочешь сейчас?" scrollRef={scroll} closeHandle={closeHandle} onClose={onClose}>
      <View testID="activity-collection-picker" style={styles.groups}>
        {groups.map(({ category, collections }) => (
          <View
            key={category.id}
            onLayout={collections.some(({ id }) => id === selectedId) ? withTop(setGroupTop) : undefined}
          >
            <Txt role="heading" size={12} color={C.muted} style={styles.category}>
              {category.title}
            </Txt>
            {collections.map(({ id, title, adult }) => (
              <CollectionRow
                key={id}
                id={id}
                title={title}
                adult={Boolean(adult || category.adult)}
                selected={id === selectedId}
                onSelect={onSelect}
                onLayout={id === selectedId ? withTop(setRowTop) : undefined}
              />
            ))}
          </View>
        ))}
      </View>
    </Sheet>
  );
}

const withTop =
  (take: (top: number) => void): ViewProps['onLayout'] =>
  ({ nativeEvent }) =>
    take(nativeEvent.layout.y);

type RowProps = Pick<Props, 'onSelect'> &
  Pick<ViewProps, 'onLayout'> & { id: string; title: string; adult: boolean; selected: boolean };

function CollectionRow({ id, title: authored, adult, selected, onSelect, onLayout }: RowProps) {
  const title = useGenderText()(authored);
  return (
    <GlassPressable
      testID={`activity-picker-${id}`}
      role="button"
      aria-label={adult ? `${title}, 18+` : title}
      aria-selected={selected}
      onPress={() => onSelect(id)}
      onLayout={onLayout}
      style={[sheetRow, selected && styles.selected]}
    >
      <Txt size={15} style={styles.title}>
        {adult ? `${title} · 18+` : title}
      </Txt>
      {selected && <Icon name="check" size={18} />}
    </GlassPressable>
  );
}

const styles = StyleSheet.create({
  groups: { ...sheetRows, gap: 18 },
  category: { marginBottom: 4, paddingHorizontal: ROW_REACH },
  selected: { backgroundColor: '#783F4B30' },
  title: { flex: 1 },
});
