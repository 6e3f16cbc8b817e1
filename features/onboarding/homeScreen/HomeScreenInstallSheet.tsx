/*
 * Shows the instructions for the home screen icon in a sheet. The button closes it through the
 * sheet's own handle and doesn't call `onClose` itself, which goes to the sheet with the other
 * props.
 */
import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { HomeScreenInstructions } from './HomeScreenInstructions';
import type { HomeScreenBrowser } from './homeScreenInstallation';

type Props = { visible: boolean; browser: HomeScreenBrowser; onClose: () => void; blocksPrompts?: boolean };

export function HomeScreenInstallSheet({ browser, ...shown }: Props) {
  // Null before the sheet has filled it, hence the `?.` on pressing.
  const sheet = useRef<SheetCloseHandle>(null);
  return (
    <Sheet {...shown} title="Добавь иконку на «Домой»" closeHandle={sheet}>
      <HomeScreenInstructions browser={browser} />
      <Button prominent title="Понятно" onPress={() => sheet.current?.dismiss()} style={styles.button} />
    </Sheet>
  );
}

const styles = StyleSheet.create({ button: { marginTop: 24 } });
