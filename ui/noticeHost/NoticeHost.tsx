import { useContext, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { NoticeContext, type NoticeControl } from '@/ui/notices/noticeContext';
import { AppNotice } from './AppNotice';

type Props = {
  active?: boolean;
  /** Of all active hosts, the one with the highest priority shows the notice. */
  priority?: number;
  /** From the lower edge of the parent: "100%" stands right above it. */
  bottom?: number | `${number}%`;
  /** Further space below the notice. */
  gap?: number;
  /** Between the parent's sides and the notice. */
  sides?: number;
};

let lastId = 0;
const nextId = () => ++lastId;

/** A place where notices show. Every layer over the screen has one of its own. */
export function NoticeHost(props: Props) {
  const control = useContext(NoticeContext);
  return control && <Host {...props} control={control} />;
}

function Host({
  active = true,
  priority = 0,
  bottom = 0,
  gap = 0,
  sides = 20,
  control,
}: Props & { control: NoticeControl }) {
  const { queue, register, host } = control;
  const [id] = useState(nextId);
  const notice = useSyncExternalStore(queue.subscribe, queue.snapshot, queue.snapshot);
  useLayoutEffect(() => (active ? register(id, priority) : undefined), [active, register, id, priority]);
  if (!active || !notice || host !== id) return null;

  const dismiss = () => queue.dismiss(notice.id);
  const { text, kind, action } = notice;
  return (
    <View
      testID="app-notice-host"
      style={[styles.host, { bottom, marginBottom: gap, paddingHorizontal: sides }]}
    >
      <View style={styles.column}>
        <AppNotice
          key={notice.id}
          text={text}
          kind={kind}
          onDismiss={dismiss}
          action={
            action && {
              label: action.label,
              onPress: () => {
                dismiss();
                action.onPress();
              },
            }
          }
        />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  host: {
    position: 'absolute',
    left: 0,
    right: 0,
    zIndex: 1000,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  column: { width: '100%', maxWidth: 440, pointerEvents: 'box-none' },
});
