/*
 * Shows the loading overlay and the connection mark in their variants. Two overlays in the page
 * stay visible for good, while a third wraps the whole showcase and appears for two seconds when
 * the last button is pressed. The button under the waiting overlay counts its own presses, so the
 * number in its title tells whether a touch got through.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { ConnectionMark } from '@/ui/brand/ConnectionMark';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

export default function Loading() {
  const [startup, setStartup] = useState(false);
  const [pressed, setPressed] = useState(0);
  const start = () => {
    setStartup(true);
    // The startup overlay covers the button that opened it, so a timer takes it away after 2000
    // ms.
    setTimeout(() => setStartup(false), 2000);
  };
  return (
    <LoadingOverlay visible={startup} startup>
      <Showcase>
        <Exhibit name="знак" row>
          <ConnectionMark />
          <ConnectionMark size={96} />
          <ConnectionMark color={C.sageDark} />
        </Exhibit>
        <Exhibit name="ожидание">
          <View style={styles.stage}>
            <LoadingOverlay visible>
              <Button title={`Под вуалью ${pressed}`} onPress={() => setPressed(pressed + 1)} />
            </LoadingOverlay>
          </View>
        </Exhibit>
        <Exhibit name="со словами">
          <View style={styles.stage}>
            <LoadingOverlay visible content={<Txt>Не удалось загрузить.</Txt>} />
          </View>
        </Exhibit>
        <Button title="Показать запуск" onPress={start} />
      </Showcase>
    </LoadingOverlay>
  );
}

const styles = StyleSheet.create({ stage: { height: 180 } });
