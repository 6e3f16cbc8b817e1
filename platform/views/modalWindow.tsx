import { createContext, type ReactNode, useContext, useLayoutEffect, useState } from 'react';
import { Modal } from 'react-native';
import { TargetsAround } from '@/platform/screen/blurTargets';
import { type MakesWay, useCoveringWindow } from './coveringWindows';

export type ModalWindowProps = MakesWay & {
  children: ReactNode;
  onShow: () => void;
  /** Called for the back key: while a window is open, the system gives that key to the window and to nobody else. */
  onRequestClose: () => void;
};

/** For what is inside a window: whether that window has been created. Outside of any window it is true. */
const Created = createContext(true);

/**
 * A see-through window above everything, under the system's bars. It is there for as long as it is mounted.
 *
 * Android shows a window while React is still rendering, and React may give that render up. An empty window would then
 * stay, and take all touches. So the window is only created in the render after a layout effect, which nothing
 * interrupts.
 *
 * Android puts on top what is created last, and React creates first what lies within. So when two windows open
 * together, the inner one waits for the outer.
 */
export function ModalWindow(props: ModalWindowProps) {
  const around = useContext(Created);
  const [comes, setComes] = useState(false);
  useLayoutEffect(() => setComes(around), [around]);
  return comes ? <SystemWindow {...props} /> : null;
}

function SystemWindow({ children, onShow, onRequestClose, ...way }: ModalWindowProps) {
  useCoveringWindow(way);
  const [created, setCreated] = useState(false);
  useLayoutEffect(() => setCreated(true), []);
  return (
    <Modal
      onShow={onShow}
      onRequestClose={onRequestClose}
      visible
      transparent
      animationType="none"
      statusBarTranslucent
      navigationBarTranslucent
      supportedOrientations={['portrait', 'portrait-upside-down', 'landscape-left', 'landscape-right']}
    >
      <Created value={created}>
        <TargetsAround value={[]}>{children}</TargetsAround>
      </Created>
    </Modal>
  );
}
