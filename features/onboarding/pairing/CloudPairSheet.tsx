import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { CloudPairManager } from './CloudPairManager';

type Props = { visible: boolean; onClose: () => void; closeOnInviteBack?: boolean; followed?: boolean };

/** The pairing screen as a sheet, for anywhere in the application. It closes by itself once the two are connected. */
export function CloudPairSheet({ visible, onClose, ...manager }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  const leave = () => sheet.current?.dismiss();
  return (
    <Sheet
      visible={visible}
      title="Подключить партнёра"
      onClose={onClose}
      closeHandle={sheet}
      full
      hideHeader
      scroll={false}
      contentStyle={styles.content}
    >
      <CloudPairManager {...manager} onContinue={leave} />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  // The sheet adds no padding, since the pages in it have their own.
  content: { ...StyleSheet.absoluteFill, paddingHorizontal: 0, paddingBottom: 0 },
});
