/*
 * Shows the basic parts of the interface, each in a few states: text, cards, titles, buttons,
 * avatars, inputs and switches. Most samples are fixed and their presses do nothing. The switches
 * and one of the circle actions do respond, through two pieces of state, and a shared value lights
 * up the highlighted card.
 */
import { useEffect, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { ActivityMeta } from '@/ui/kit/ActivityMeta';
import { Avatar } from '@/ui/kit/Avatar';
import { Card } from '@/ui/kit/Card';
import { CircleButton } from '@/ui/kit/CircleButton';
import { areaStyle, GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { GlassSwitch } from '@/ui/kit/GlassSwitch';
import { MessageHighlightContext } from '@/ui/kit/messageHighlight';
import { Row } from '@/ui/kit/Row';
import { SectionTitle } from '@/ui/kit/SectionTitle';
import { Tag } from '@/ui/kit/Tag';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

/**
 * Stands in for the presses whose result isn't of interest here.
 */
const nothing = () => {};

/**
 * Several samples are chosen for awkward content: a long address beside a tag, a section title
 * meant for two lines, an `Avatar` without a name. The text of the large input is written in
 * braces because a plain JSX attribute would show `\n` as two characters and not as a line break.
 */
export default function Kit() {
  // One value drives both switches, and the second shows its opposite. At the start the first is
  // on and the second off, and moving either one moves both.
  const [on, setOn] = useState(true);
  // Belongs to the one circle action that can be pressed on and off. The `CircleButton` marked
  // `selected` above it is fixed.
  const [selected, setSelected] = useState(false);
  // Handed to one card through `MessageHighlightContext`. The card before it lies outside that
  // context, so the two can be compared.
  const light = useSharedValue(0);
  // Runs after the first render, so the highlight begins at 0 and then goes to 1, where it stays.
  // Nothing here sets it back. Writing to a shared value doesn't render the component again, so no
  // state is needed for it.
  useEffect(() => light.set(1), [light]);
  return (
    <Showcase>
      <Exhibit name="Txt">
        <Txt size={26} weight="serif">
          Вечер, который запомнится
        </Txt>
        <Txt color={C.muted}>За прогулку — +5 искр, а за ужин при свечах 12 искр. Потратьте их вместе.</Txt>
        <Row style={styles.beside}>
          <Tag>ССЫЛКА</Tag>
          <Txt style={styles.shrinking}>https://example.com/gde-my-poznakomilis-i-kuda-poedem-letom</Txt>
        </Row>
      </Exhibit>
      <Exhibit name="Card">
        <Card style={styles.card} onPress={nothing}>
          <Row style={styles.between}>
            <Tag>НОВОЕ</Tag>
            <Tag color={C.white} background={C.action}>
              18+
            </Tag>
          </Row>
          <Txt size={18} weight="serif">
            Письмо через десять лет
          </Txt>
          <Txt color={C.muted}>Напишите друг другу о том, что хотите сохранить.</Txt>
          <ActivityMeta minutes="20 минут" format="вдвоём" reward={5} />
        </Card>
        <MessageHighlightContext value={light}>
          <Card style={styles.card}>
            <Txt>Сюда только что перешли из поиска</Txt>
          </Card>
        </MessageHighlightContext>
      </Exhibit>
      <Exhibit name="SectionTitle">
        <SectionTitle title="Наши желания" action="Все" onPress={nothing} />
        <SectionTitle
          title="Длинное название раздела на две строки"
          action="Показать ещё"
          onPress={nothing}
        />
      </Exhibit>
      <Exhibit name="CircleButton" row>
        <CircleButton icon="chevron-left" label="Назад" onPress={nothing} />
        <CircleButton icon="plus" label="Добавить" background={C.action} color={C.white} onPress={nothing} />
        <CircleButton icon="heart" label="Любимое" selected color={C.orange} onPress={nothing} />
        <CircleButton icon="x" label="Закрыть" size={33} background="transparent" onPress={nothing} />
        <CircleButton icon="trash-2" label="Удалить" disabled onPress={nothing} />
        <CircleButton icon="mic" label="Записать" size={56} onPress={nothing} />
      </Exhibit>
      <Exhibit name="ActivityCircleAction" row>
        <ActivityCircleAction icon="mic" label="Голосом" showLabel onPress={nothing} />
        <ActivityCircleAction
          icon="heart"
          label="Нравится"
          showLabel
          selected={selected}
          onPress={() => setSelected(!selected)}
        />
        <ActivityCircleAction icon="camera" label="Фото" showLabel disabled onPress={nothing} />
      </Exhibit>
      <Exhibit name="Avatar" row>
        <Avatar name="Маша" />
        <Avatar name="Илья" size={56} color={C.lilac} />
        <Avatar />
      </Exhibit>
      <Exhibit name="GlassInput">
        <GlassInput style={inputStyle} aria-label="Имя" placeholder="Как тебя зовут?" />
        <GlassInput style={inputStyle} aria-label="Город" defaultValue="Нижний Новгород" />
        <GlassInput
          style={areaStyle}
          aria-label="Письмо"
          multiline
          defaultValue={'Помнишь, как мы опоздали\nна последнюю электричку?'}
        />
      </Exhibit>
      <Exhibit name="GlassSwitch">
        <Row style={styles.between}>
          <Txt>Напоминать вечером</Txt>
          <GlassSwitch aria-label="Напоминать вечером" value={on} onValueChange={setOn} />
        </Row>
        <Row style={styles.between}>
          <Txt>Показывать 18+</Txt>
          <GlassSwitch aria-label="Показывать 18+" value={!on} onValueChange={() => setOn(!on)} />
        </Row>
      </Exhibit>
    </Showcase>
  );
}

/**
 * `shrinking` is needed because native layouts don't shrink children by default. Without it the
 * long address would keep its full width and run out of the row instead of breaking beside its
 * tag.
 */
const styles = StyleSheet.create({
  beside: { gap: 8 },
  shrinking: { flexShrink: 1 },
  card: { padding: 18, gap: 10 },
  between: { justifyContent: 'space-between' },
});
