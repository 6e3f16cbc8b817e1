/*
 * Shows `Button` in its variants, with icons, disabled, compact, with a long title and inside a
 * menu. The page keeps no state, and the presses lead nowhere. What differs in the menu samples
 * comes partly from context: `SheetMenuContext` surrounds both of them, while
 * `SheetActionAlignmentContext` surrounds just the last.
 */
import { StyleSheet } from 'react-native';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { GlassPanel } from '@/ui/glass/GlassPanel';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { SheetActionAlignmentContext, SheetMenuContext } from '@/ui/menuContexts';
import { C } from '@/ui/tokens';

/**
 * A press needs a handler, but there is nothing here for it to change.
 */
const nothing = () => {};
/**
 * `as const` keeps the names as literal types, so that each fits the `variant` prop. As plain
 * strings they would not.
 */
const variants = ['primary', 'secondary', 'ghost'] as const;

/**
 * A bare `value` on `SheetMenuContext` means `true`. The order of nesting matters too: the centred
 * menu has to stay inside `SheetMenuContext`, or its buttons would no longer know that they are in
 * a menu.
 */
export default function Buttons() {
  return (
    <Showcase>
      {variants.map((variant) => (
        <Exhibit key={variant} name={variant}>
          <Button variant={variant} title="Начать вместе" onPress={nothing} />
          <Button variant={variant} title="Отправить" icon="arrow-right" onPress={nothing} />
          <Button variant={variant} title="Сохраняем…" disabled onPress={nothing} />
        </Exhibit>
      ))}
      <Exhibit name="compact, trailing" row>
        <Button compact title="Позже" variant="secondary" onPress={nothing} />
        <Button
          compact
          title="Ответить"
          trailing={<Icon name="heart" size={16} color={C.white} />}
          onPress={nothing}
        />
      </Exhibit>
      <Exhibit name="длинное">
        <Button title="Отправить приглашение и дождаться ответа вместе" onPress={nothing} />
      </Exhibit>
      <SheetMenuContext value>
        <Exhibit name="в меню">
          <GlassPanel tone="sheet" style={styles.menu}>
            <Button title="Изменить" icon="edit-2" onPress={nothing} />
            <Button title="Поделиться в диалоге" icon="send" onPress={nothing} />
            <Button title="Удалить" icon="trash-2" disabled onPress={nothing} />
            <Button prominent title="Готово" onPress={nothing} />
          </GlassPanel>
        </Exhibit>
        <SheetActionAlignmentContext value="center">
          <Exhibit name="в меню, по центру">
            <GlassPanel tone="sheet" style={styles.menu}>
              <Button title="Закончить игру" onPress={nothing} />
              <Button title="Продолжить" onPress={nothing} />
            </GlassPanel>
          </Exhibit>
        </SheetActionAlignmentContext>
      </SheetMenuContext>
    </Showcase>
  );
}

const styles = StyleSheet.create({ menu: { borderRadius: 32, padding: 12 } });
