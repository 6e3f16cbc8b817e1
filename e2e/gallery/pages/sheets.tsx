import { type ReactNode, useRef, useState } from 'react';
import { Pressable, StyleSheet, Text, TextInput, View } from 'react-native';
import { GlassPanel } from '../../../ui/glass/GlassPanel';
import { GlassPressable } from '../../../ui/glass/GlassPressable';
import { CircleButton } from '../../../ui/kit/CircleButton';
import { NavigationScene } from '../../../ui/motion/NavigationScene';
import { Sheet, type SheetProps } from '../../../ui/sheet/Sheet';
import type { SheetCloseHandle } from '../../../ui/sheet/useSheetClose';
import { C, text } from '../../../ui/tokens';
import { Showcase } from '../Showcase';

type Opened = { visible: boolean; onClose: () => void };

/** Every shape of a sheet, each behind a button of its own, over a long list on glass. */
export default function Sheets() {
  return (
    <NavigationScene style={styles.scene}>
      <Showcase>
        <View style={styles.buttons}>
          <Opener name="Меню" sheet={Menu} />
          <Opener name="Длинный лист" sheet={Long} />
          <Opener name="Форма" sheet={Form} />
          <Opener name="С вопросом" sheet={Guarded} />
          <Opener name="Экран" sheet={Screen} />
          <Opener name="Портретный экран" sheet={Upright} />
          <Opener name="Без заголовка" sheet={Bare} />
          <Opener name="На месте" sheet={Embedded} />
        </View>
        {Array.from({ length: 200 }, (_, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
          <GlassPanel key={index} style={styles.row}>
            <Text style={text(15)}>Строка {index + 1}</Text>
            <Text style={text(12, C.muted)}>Под листом лежит длинный список</Text>
          </GlassPanel>
        ))}
      </Showcase>
    </NavigationScene>
  );
}

function Opener({ name, sheet: Content }: { name: string; sheet: (props: Opened) => ReactNode }) {
  const [visible, setVisible] = useState(false);
  return (
    <>
      <Action name={name} onPress={() => setVisible(true)} />
      <Content visible={visible} onClose={() => setVisible(false)} />
    </>
  );
}

function Action({ name, onPress }: { name: string; onPress: () => void }) {
  return (
    <GlassPressable
      role="button"
      aria-label={name}
      glassTone="control"
      style={styles.button}
      onPress={onPress}
    >
      <Text style={text(15, C.ink, 'medium')}>{name}</Text>
    </GlassPressable>
  );
}

function Menu(props: Opened) {
  const [pressed, setPressed] = useState('Ничего не нажато');
  return (
    <Sheet
      {...props}
      title="Что сделать?"
      headerRight={
        <CircleButton icon="more-horizontal" label="Ещё" onPress={() => setPressed('Нажато: ещё')} />
      }
    >
      <Text style={styles.note}>{pressed}</Text>
      {['Ответить', 'Переслать', 'Закрепить', 'Удалить'].map((name) => (
        <Pressable
          key={name}
          role="button"
          onPress={() => setPressed(`Нажато: ${name}`)}
          style={styles.entry}
        >
          <Text style={text(15)}>{name}</Text>
        </Pressable>
      ))}
      <Opener name="Лист над листом" sheet={Above} />
    </Sheet>
  );
}

function Above(props: Opened) {
  const handle = useRef<SheetCloseHandle>(null);
  const [closed, setClosed] = useState(0);
  return (
    <Sheet {...props} closeHandle={handle} title="Точно удалить?">
      <Text style={styles.note}>Закрыт изнутри: {closed}</Text>
      <Action name="Удалить насовсем" onPress={() => handle.current?.dismiss(() => setClosed(closed + 1))} />
    </Sheet>
  );
}

function Long(props: Opened) {
  return (
    <Sheet {...props} title="Очень длинный список" footer={<Action name="Готово" onPress={props.onClose} />}>
      <Lines count={60} />
    </Sheet>
  );
}

function Form(props: Opened) {
  return (
    <Sheet {...props} full title="Новое желание" footer={<Action name="Сохранить" onPress={props.onClose} />}>
      {Array.from({ length: 14 }, (_, index) => `Поле ${index + 1}`).map((name) => (
        <TextInput
          key={name}
          aria-label={name}
          placeholder={name}
          placeholderTextColor={C.muted}
          style={styles.field}
        />
      ))}
    </Sheet>
  );
}

function Guarded(props: Opened) {
  const [asks, setAsks] = useState(false);
  const proceed = useRef(() => {});
  return (
    <Sheet
      {...props}
      title="Игра идёт"
      beforeClose={(leave) => {
        proceed.current = leave;
        setAsks(true);
      }}
    >
      <Text style={styles.note}>{asks ? 'Выйти из игры?' : 'Этот лист сначала спросит.'}</Text>
      {asks && <Action name="Выйти" onPress={() => proceed.current()} />}
    </Sheet>
  );
}

function Screen(props: Opened) {
  return (
    <Sheet
      {...props}
      full
      title="Наши выходные"
      headerRight={<CircleButton icon="share" label="Поделиться" onPress={() => {}} />}
    >
      <Opener name="Экран над экраном" sheet={Screen} />
      <Opener name="Меню экрана" sheet={Menu} />
      <Lines count={40} />
    </Sheet>
  );
}

function Upright(props: Opened) {
  return (
    <Sheet
      {...props}
      full
      portrait
      title="Вертикально"
      footer={<Action name="Дальше" onPress={props.onClose} />}
    >
      <Lines count={40} />
    </Sheet>
  );
}

function Bare(props: Opened) {
  return (
    <Sheet {...props} hideHeader scroll={false}>
      <Text style={text(24, C.ink, 'serif')}>Ты сегодня светишься</Text>
      <Text style={styles.note}>Лист без заголовка держится за ручку.</Text>
    </Sheet>
  );
}

function Embedded(props: Opened) {
  const nested: Partial<SheetProps> = { embedded: true };
  return (
    <Sheet {...props} full title="Лист на месте">
      <Lines count={3} />
      <Opener name="Открыть внутри" sheet={(inner) => <Menu {...inner} {...nested} />} />
    </Sheet>
  );
}

function Lines({ count }: { count: number }) {
  return Array.from({ length: count }, (_, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
    <Text key={index} style={styles.line}>
      {index + 1}. Кофе в постель, завтрак на балконе, никаких планов до обеда
    </Text>
  ));
}

const styles = StyleSheet.create({
  scene: { flex: 1 },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  button: { minHeight: 48, paddingHorizontal: 20, borderRadius: 24, justifyContent: 'center' },
  row: { borderRadius: 20, padding: 16, gap: 4 },
  note: { ...text(14, C.muted), lineHeight: 21, marginBottom: 12 },
  entry: { minHeight: 52, justifyContent: 'center', paddingHorizontal: 12 },
  line: { ...text(15), lineHeight: 22, paddingVertical: 10 },
  field: { ...text(15), backgroundColor: '#332D34', borderRadius: 26, padding: 16, marginBottom: 14 },
});
