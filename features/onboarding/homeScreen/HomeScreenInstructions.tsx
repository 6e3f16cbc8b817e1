/*
 * Lists the three steps that put the icon on the home screen. Only the second depends on the
 * browser, since the menu entry has another name in Chrome than in Safari.
 */
import { StyleSheet, View } from 'react-native';
import { type IconName, InlineIcon } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { type HomeScreenBrowser, homeScreenMenuLabel } from './homeScreenInstallation';

export function HomeScreenInstructions({ browser }: { browser: HomeScreenBrowser }) {
  return (
    <View role="list" style={styles.steps}>
      <Step number={1} text="Открой меню «Поделиться»" icon="share" />
      <Step number={2} text={`Выбери ${homeScreenMenuLabel(browser)} и нажми «Добавить».`} />
      <Step number={3} text="Открой Kerno с новой иконки." />
    </View>
  );
}

/**
 * The number ignores the person's font size, because the ring around it has a fixed size. The icon
 * stands inside the text and brings the full stop with it, so a text with an icon has to come
 * without one.
 */
function Step({ number, text, icon }: { number: number; text: string; icon?: IconName }) {
  return (
    <View role="listitem">
      <Row style={styles.step}>
        <View style={styles.ring}>
          <Txt size={13} weight="semi" color={C.sageDark} allowFontScaling={false}>
            {number}
          </Txt>
        </View>
        <Txt size={15} style={styles.words}>
          {text}
          {icon && (
            <Txt size={15}>
              {' '}
              <InlineIcon name={icon} />.
            </Txt>
          )}
        </Txt>
      </Row>
    </View>
  );
}

/**
 * The radius is half of the width, which makes the ring a circle.
 */
const styles = StyleSheet.create({
  steps: { gap: 18 },
  step: { gap: 14 },
  ring: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 30,
    height: 30,
    borderWidth: 1,
    borderColor: C.line,
    borderRadius: 15,
  },
  words: { flex: 1 },
});
