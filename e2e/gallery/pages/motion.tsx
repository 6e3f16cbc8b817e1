/*
 * Shows a pressable card and a set of three tabs whose screens change places. A single index,
 * shown, drives both halves of the tabs: it picks the primary button and the one active
 * ScreenTransition. The inactive screens are told so by a prop and are not taken out of the tree.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { ScreenTransition } from '@/ui/motion/ScreenTransition';

/**
 * Each name is also a React key and a testID, so no two may be equal.
 */
const tabs = ['Сегодня', 'Диалог', 'Игры'];

/** Cards that give way under the finger, and screens that fade into each other. */
export default function Motion() {
  // Index into tabs. With 1, the middle button is primary and only the second transition is
  // active.
  const [shown, setShown] = useState(0);
  return (
    <Showcase>
      <Exhibit name="нажатие">
        <Card onPress={() => {}}>
          <Txt style={styles.card}>Нажми и подержи</Txt>
        </Card>
      </Exhibit>
      <Exhibit name="вкладки">
        <Row style={styles.tabs}>
          {tabs.map((name, index) => (
            <Button
              key={name}
              compact
              title={name}
              variant={index === shown ? 'primary' : 'secondary'}
              onPress={() => setShown(index)}
            />
          ))}
        </Row>
        <View style={styles.stage}>
          {tabs.map((name, index) => (
            <ScreenTransition key={name} active={index === shown} testID={name}>
              <Card style={styles.screen}>
                <Txt size={28} weight="serif">
                  {name}
                </Txt>
              </Card>
            </ScreenTransition>
          ))}
        </View>
      </Exhibit>
    </Showcase>
  );
}

const styles = StyleSheet.create({
  card: { padding: 20 },
  tabs: { gap: 8 },
  stage: { height: 300 },
  screen: { flex: 1, padding: 24 },
});
