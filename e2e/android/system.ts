import { act, screen } from '@testing-library/react-native';
import {
  DeviceEventEmitter,
  Dimensions,
  Linking,
  StyleSheet,
  type ViewProps,
  type ViewStyle,
} from 'react-native';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import { notifications } from '@/platform/testing/phone/services';
import { tell, turnTo } from '@/platform/testing/phone/system';

export type Element = typeof screen.root;

const isWindow = ({ type }: Element) => `${type}` === 'Modal';

/** Whether `holds` is true of the view or of one around it, within the same window. */
export function liesIn(view: Element | null, holds: (look: ViewProps & ViewStyle) => unknown): boolean {
  if (!view || isWindow(view)) return false;
  const { type, props, parent } = view;
  const found = typeof type === 'string' && holds({ ...StyleSheet.flatten(props.style), ...props });
  return Boolean(found) || liesIn(parent, holds);
}

/**
 * What Android does around the mounted application: it lays out views, stacks windows, and passes on the back key,
 * links and taps on notifications.
 */
export function createSystem() {
  const measured = new WeakSet<object>();
  /** The open windows, the lowest first. A new one comes to lie on top, wherever it stands in the tree. */
  let windows: Element[] = [];

  /**
   * Notes the windows that have opened, and tells each new view that it is as large as the window. Nothing is laid
   * out in a test, and many parts are drawn only once they know their size.
   */
  function draw() {
    const views = screen.UNSAFE_root.findAll((view) => typeof view.type === 'string');
    const open = views.filter(isWindow);
    const opened = open.filter((window) => !windows.includes(window));
    windows = [...windows.filter((window) => open.includes(window)), ...opened];
    if (opened.some(({ parent }) => liesIn(parent, ({ display }) => display === 'none'))) {
      throw new Error('A window has opened inside a view with `display: none`. A phone would show it empty.');
    }
    const waiting = views.filter((view) => view.props.onLayout && !measured.has(view));
    if (waiting.length + opened.length === 0) return;

    const { width, height } = Dimensions.get('window');
    act(() => {
      for (const window of opened) window.props.onShow();
      for (const view of waiting) {
        measured.add(view);
        view.props.onLayout({ nativeEvent: { layout: { x: 0, y: 0, width, height } }, persist() {} });
      }
    });
  }

  return {
    draw,
    topWindow: () => windows.at(-1),

    /** While a window is open, only the one on top hears of the back key. */
    pressBack() {
      const window = windows.at(-1);
      act(() => (window ? window.props.onRequestClose() : DeviceEventEmitter.emit('hardwareBackPress')));
    },

    tapNotice(data: OpenTarget) {
      const notification = { date: Date.now(), request: { identifier: 'notice', content: { data } } };
      tell(notifications.addNotificationResponseReceivedListener, { notification });
    },

    /** Opens a link that leads into the application, as from a browser or a chat. */
    follow: (url: string) => tell(Linking.addEventListener, { url }),

    /** The person has been to another application. */
    comeBack() {
      turnTo('background');
      turnTo('active');
    },
  };
}
