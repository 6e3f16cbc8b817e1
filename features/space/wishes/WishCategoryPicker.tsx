import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { categoryKey, categoryName } from '@/domain/space/wishes';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { sheetRow, sheetRows } from '@/ui/kit/sheetRow';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';

export const NO_CATEGORY = 'Не выбрана';

type Props = {
  visible: boolean;
  categories: string[];
  /** The chosen category. Empty if there is none. */
  value: string;
  onPick: (category: string) => void;
  /**
   * Called with the name that the person has typed. After that, `onPick` is called with the same name or, if the pair
   * has this category in another spelling, with theirs.
   */
  onCreate: (name: string) => void;
  onClose: () => void;
};

export function WishCategoryPicker({ visible, categories, value, onPick, onCreate, onClose }: Props) {
  const [creating, setCreating] = useState(false);
  const [typed, setTyped] = useState('');
  const name = categoryName(typed);

  const close = () => {
    setCreating(false);
    onClose();
  };
  const pick = (category: string) => {
    onPick(category);
    close();
  };
  const create = () => {
    if (!name) return;
    onCreate(name);
    pick(categories.find((known) => categoryKey(known) === categoryKey(name)) ?? name);
    setTyped('');
  };

  return (
    <Sheet visible={visible} title="Категория" onClose={close}>
      <View role="radiogroup" aria-label="Категория" style={sheetRows}>
        {['', ...categories].map((category) => {
          const checked = categoryKey(category) === categoryKey(value);
          return (
            <MotionPressable
              key={category}
              role="radio"
              aria-label={category || NO_CATEGORY}
              aria-checked={checked}
              onPress={() => pick(category)}
              style={[sheetRow, checked && styles.checked]}
            >
              <Txt size={15} style={styles.name}>
                {category || NO_CATEGORY}
              </Txt>
              {checked && <Icon name="check" />}
            </MotionPressable>
          );
        })}
      </View>
      <View style={styles.creation}>
        {creating ? (
          <>
            <GlassInput
              aria-label="Название категории"
              placeholder="Название категории"
              autoFocus
              maxLength={45}
              returnKeyType="done"
              value={typed}
              onChangeText={setTyped}
              onSubmitEditing={create}
              style={inputStyle}
            />
            <Button title="Создать" prominent disabled={!name} onPress={create} />
          </>
        ) : (
          <Button title="Создать категорию" variant="secondary" prominent onPress={() => setCreating(true)} />
        )}
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  checked: { backgroundColor: C.orangeLight },
  name: { flex: 1 },
  creation: { gap: 10, marginTop: 14 },
});
