import type { Ref } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCatalogue } from '@/host/useCatalogue';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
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

/** All collections by category. The adult ones are listed for everybody: it is their cards that stay closed. */
export function ActivityCollectionPicker({ selectedId, closeHandle, onClose, onSelect }: Props) {
  const catalogue = useCatalogue();
  const groups = catalogue.categories
    .map((category) => ({ category, collections: catalogue.categoryCollections(category.id) }))
    .filter(({ collections }) => collections.length > 0);
  return (
    <Sheet visible title="Что хочешь сейчас?" closeHandle={closeHandle} onClose={onClose}>
      <View testID="activity-collection-picker" style={styles.groups}>
        {groups.map(({ category, collections }) => (
          <View key={category.id}>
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
              />
            ))}
          </View>
        ))}
      </View>
    </Sheet>
  );
}

type RowProps = Pick<Props, 'onSelect'> & { id: string; title: string; adult: boolean; selected: boolean };

function CollectionRow({ id, title, adult, selected, onSelect }: RowProps) {
  return (
    <GlassPressable
      testID={`activity-picker-${id}`}
      role="button"
      aria-label={adult ? `${title}, 18+` : title}
      aria-selected={selected}
      onPress={() => onSelect(id)}
      style={[styles.row, selected && styles.selected]}
    >
      <Txt size={15} style={styles.title}>
        {adult ? `${title} · 18+` : title}
      </Txt>
      {selected && <Icon name="check" size={18} />}
    </GlassPressable>
  );
}

const styles = StyleSheet.create({
  groups: { gap: 18 },
  category: { marginBottom: 4, paddingHorizontal: 12 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 52,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 12,
  },
  selected: { backgroundColor: '#783F4B30' },
  title: { flex: 1 },
});
