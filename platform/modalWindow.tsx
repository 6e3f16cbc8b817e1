import type { ReactNode } from 'react';
import { Modal } from 'react-native';
import { TargetsAround } from './blurTargets';
import { type MakesWay, useCoveringWindow } from './coveringWindows';

export type ModalWindowProps = MakesWay & {
  children: ReactNode;
  /** Once it is on the screen. */
  onShow: () => void;
  /** The back key: while a window is open, the system gives it to that window and to nobody else. */
  onRequestClose: () => void;
};

/** A see-through window above everything, under the system's bars. It is there for as long as it is mounted. */
export function ModalWindow({ children, onShow, onRequestClose, ...way }: ModalWindowProps) {
  useCoveringWindow(way);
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
      <TargetsAround value={[]}>{children}</TargetsAround>
    </Modal>
  );
}
