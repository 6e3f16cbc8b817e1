import {
  type ComponentProps,
  useContext,
  useEffect,
  useLayoutEffect,
  useState,
  useSyncExternalStore,
} from 'react';
import { StyleSheet, View } from 'react-native';
import { NoticeContext, type NoticeControl } from '@/ui/notices/noticeContext';
import type { Notice } from '@/ui/notices/noticeQueue';
import { AppNotice } from './AppNotice';

type Props = {
  active?: boolean;
  /** Of all active hosts, the one with the highest priority shows the notice. */
  priority?: number;
  /** How far the notice stands above the lower edge of its parent. With "100%" it stands right above the parent. */
  bottom?: number | `${number}%`;
  /** Added to `bottom`, in points, since a `bottom` of "100%" leaves no space below the notice. */
  gap?: number;
  /** The space between the notice and the left and right edge of its parent. */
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
        <HeardOnce
          key={notice.id}
          notice={notice}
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

/** After this time, in ms, a screen reader has begun to read a new notice out. */
const NOTICED = 1000;
let noticed: Notice | undefined;

/**
 * Has each notice read out only once. When a sheet opens or closes, the notice moves to another `NoticeHost`, and would
 * be read out again.
 */
function HeardOnce({ notice, ...props }: ComponentProps<typeof AppNotice> & { notice: Notice }) {
  const [before] = useState(() => noticed);
  useEffect(() => {
    const timer = setTimeout(() => {
      noticed = notice;
    }, NOTICED);
    return () => clearTimeout(timer);
  }, [notice]);
  return <AppNotice {...props} heard={before === notice} />;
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
