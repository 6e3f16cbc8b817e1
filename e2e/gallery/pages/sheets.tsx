/*
 * Opens sheets of many kinds from a row of buttons, over 200 glass panels. Each button is an
 * Opener that owns the visibility of its sheet and hands it down as visible and onClose. Sheets
 * can nest, since some contain further Openers. Buttons inside a sheet close it through a
 * SheetCloseHandle, while the activity cards report their layout to the sheet through
 * ActivityCardLayout.
 */
import { type ReactNode, useContext, useEffect, useId, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Showcase } from '@/e2e/gallery/Showcase';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { ActivityCardLayout } from '@/ui/activity/activityContexts';
import { GlassPanel } from '@/ui/glass/GlassPanel';
import { Button } from '@/ui/kit/Button';
import { CircleButton } from '@/ui/kit/CircleButton';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { NavigationScene } from '@/ui/motion/NavigationScene';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

/**
 * The contract between an Opener and its content: the Opener keeps the state, and the content
 * passes both on to its Sheet.
 */
type Opened = { visible: boolean; onClose: () => void };

/** Each button opens another kind of sheet over a long list of glass panels. */
export default function Sheets() {
  return (
    <NavigationScene>
      <Showcase>
        <View style={styles.buttons}>
          <Opener name="Меню" sheet={Menu} />
          <Opener name="Список" sheet={List} />
          <Opener name="Вопрос" sheet={Guarded} />
          <Opener name="Без заголовка" sheet={Bare} />
          <Opener name="Экран" sheet={Screen} />
          <Opener name="Форма" sheet={Form} />
          <Opener name="Карточки" sheet={Cards} />
        </View>
        {Array.from({ length: 200 }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
          <GlassPanel key={index} style={styles.row}>
            <Txt size={15}>Строка {index + 1}</Txt>
            <Txt size={12} color={C.muted}>
              Под листом лежит длинный список
            </Txt>
          </GlassPanel>
        ))}
      </Showcase>
    </NavigationScene>
  );
}

/**
 * Content is rendered whether visible or not, so state kept in it, such as the last button pressed
 * in Menu, outlasts a closing.
 */
function Opener({ name, sheet: Content }: { name: string; sheet: (props: Opened) => ReactNode }) {
  const [visible, setVisible] = useState(false);
  return (
    <>
      <Button title={name} variant="secondary" compact onPress={() => setVisible(true)} />
      <Content visible={visible} onClose={() => setVisible(false)} />
    </>
  );
}

/**
 * With 'as const' the icon names keep their literal types, which typed icon props need.
 */
const choices = [
  ['Ответить', 'corner-up-left'],
  ['Переслать', 'send'],
  ['Закрепить', 'pin'],
  ['Удалить', 'trash-2'],
] as const;

/**
 * Serves both as a sheet of its own and, with embedded, as the overlay inside Screen. Pressing a
 * choice only records its title, so the menu stays open.
 */
function Menu({ embedded, ...props }: Opened & { embedded?: boolean }) {
  const [pressed, setPressed] = useState('ничего');
  const more = <CircleButton icon="more-horizontal" label="Ещё" onPress={() => setPressed('Ещё')} />;
  return (
    <Sheet {...props} embedded={embedded} title="Что сделать?" headerRight={more}>
      {choices.map(([title, icon]) => (
        <Button key={title} title={title} icon={icon} onPress={() => setPressed(title)} />
      ))}
      <Opener name="Лист над листом" sheet={Above} />
      <Txt color={C.muted} style={styles.note}>
        Нажато: {pressed}
      </Txt>
    </Sheet>
  );
}

/**
 * The farewell is set in the callback given to dismiss, not directly in the press. Its text stands
 * outside the Sheet, so it does not depend on the sheet's content still being there.
 */
function Above(props: Opened) {
  const sheet = useRef<SheetCloseHandle>(null);
  const [farewell, setFarewell] = useState('');
  return (
    <>
      <Sheet {...props} closeHandle={sheet} title="Точно удалить?">
        <Button
          prominent
          title="Удалить насовсем"
          onPress={() => sheet.current?.dismiss(() => setFarewell('Удалено'))}
        />
      </Sheet>
      <Txt>{farewell}</Txt>
    </>
  );
}

function List(props: Opened) {
  const sheet = useRef<SheetCloseHandle>(null);
  // Closes through the handle and does not call onClose itself, which leaves the closing to the
  // sheet.
  const done = <Button prominent title="Готово" onPress={() => sheet.current?.dismiss()} />;
  return (
    <Sheet {...props} closeHandle={sheet} title="Что берём с собой в очень долгую поездку" footer={done}>
      <Lines count={60} />
    </Sheet>
  );
}

function Guarded(props: Opened) {
  // Holds the function that lets the sheet close, once a closing has been asked for; null until
  // then. A press on 'Выйти' calls it.
  const [leave, setLeave] = useState<(() => void) | null>(null);
  // The wrapper in setLeave(() => proceed) matters: React takes a bare function for an updater and
  // would call proceed at once, closing the sheet without the question.
  return (
    <Sheet {...props} title="Игра идёт" beforeClose={(proceed) => setLeave(() => proceed)}>
      <Txt color={C.muted} style={styles.note}>
        {leave ? 'Выйти из игры?' : 'Этот лист сначала спросит.'}
      </Txt>
      {leave && <Button title="Выйти" icon="log-out" onPress={() => leave()} />}
    </Sheet>
  );
}

/**
 * Has neither header nor scrolling, so only the sheet's own handle and its onClose are left to
 * close it.
 */
function Bare(props: Opened) {
  return (
    <Sheet {...props} hideHeader scroll={false}>
      <Txt size={24} weight="serif">
        Ты сегодня светишься
      </Txt>
      <Txt color={C.muted}>Лист без заголовка держится за ручку.</Txt>
    </Sheet>
  );
}

/**
 * Contains an Opener for itself, so screens can be stacked without limit. As an Opener renders its
 * content even when closed, the nesting ends only if a hidden Sheet leaves its children
 * unrendered.
 */
function Screen(props: Opened) {
  const share = <CircleButton icon="share-2" label="Поделиться" onPress={() => {}} />;
  const [inPlace, setInPlace] = useState(false);
  // The menu goes in through the overlay prop and so belongs to this sheet, unlike 'Меню экрана',
  // which opens a sheet of its own. When inPlace is false the overlay is false too.
  const overlay = inPlace && <Menu visible embedded onClose={() => setInPlace(false)} />;
  return (
    <Sheet {...props} full title="Наши выходные" headerRight={share} overlay={overlay}>
      <View style={styles.buttons}>
        <Opener name="Ещё экран" sheet={Screen} />
        <Opener name="Меню экрана" sheet={Menu} />
        <Button title="Меню на месте" variant="secondary" compact onPress={() => setInPlace(true)} />
      </View>
      <Lines count={40} />
    </Sheet>
  );
}

/**
 * Fourteen fields from 'Поле 1' to 'Поле 14'. The name is key, label and placeholder at once, and
 * the inputs keep their own text because no value is passed.
 */
function Form(props: Opened) {
  const sheet = useRef<SheetCloseHandle>(null);
  const save = <Button title="Сохранить" onPress={() => sheet.current?.dismiss()} />;
  return (
    <Sheet {...props} closeHandle={sheet} full portrait title="Новое желание" footer={save}>
      {Array.from({ length: 14 }, (_, index) => `Поле ${index + 1}`).map((name) => (
        <GlassInput key={name} aria-label={name} placeholder={name} style={[inputStyle, styles.field]} />
      ))}
    </Sheet>
  );
}

function Cards(props: Opened) {
  // Also the sheet's activityTransitionKey, so moving from 1 to 2 tells the sheet that another
  // card has come.
  const [step, setStep] = useState(1);
  // Swaps the card for the long article without touching step, so the transition key stays as it
  // was.
  const [article, setArticle] = useState(false);
  return (
    <Sheet
      {...props}
      full
      activityCards
      stableActivity
      activityChrome
      activityTransitionKey={step}
      title="Узнать друг друга"
    >
      {article ? <Article /> : <Card step={step} />}
      <ActivityActions>
        <Button title="Подробнее" variant="secondary" onPress={() => setArticle(!article)} />
      </ActivityActions>
      <ActivityActions order={-1}>
        <Button title="Дальше" onPress={() => setStep(step + 1)} />
      </ActivityActions>
    </Sheet>
  );
}

function Card({ step }: { step: number }) {
  // A stable id for this instance, under which it reports to the layout and later withdraws.
  const key = useId();
  // Outside a provider this is undefined, and the optional calls below then do nothing.
  const setFit = useContext(ActivityCardLayout)?.setFit;
  useEffect(() => {
    setFit?.(key, true);
    // Withdraws the report with null, not false, when the card leaves or the setter changes;
    // otherwise the layout would keep an entry for a card that is gone.
    return () => setFit?.(key, null);
  }, [setFit, key]);
  return (
    <GlassPanel style={styles.card}>
      <Txt size={28} weight="serif">
        {step}. Какое утро ты бы повторила?
      </Txt>
    </GlassPanel>
  );
}

/**
 * The counterpart of Card for long content: it reports itself as an article for as long as it is
 * mounted, and its cleanup sets that back to false.
 */
function Article() {
  const key = useId();
  const setArticle = useContext(ActivityCardLayout)?.setArticle;
  useEffect(() => {
    setArticle?.(key, true);
    return () => setArticle?.(key, false);
  }, [setArticle, key]);
  return <Lines count={30} />;
}

/**
 * Filler to make a sheet scroll. The index can be the key because lines are never reordered.
 */
function Lines({ count }: { count: number }) {
  return Array.from({ length: count }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
    <Txt key={index} size={15} style={styles.line}>
      {index + 1}. Плед, термос с чаем и ничего срочного до самого вечера
    </Txt>
  ));
}

/**
 * The activity card has a fixed size; 280 less a padding of 24 on each side leaves 232 for the
 * text, so the question wraps.
 */
const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  row: { borderRadius: 20, padding: 16, gap: 4 },
  note: { paddingHorizontal: 16, marginVertical: 8 },
  line: { paddingVertical: 10 },
  field: { marginBottom: 14 },
  card: { alignSelf: 'center', width: 280, height: 325, borderRadius: 25, padding: 24 },
});
