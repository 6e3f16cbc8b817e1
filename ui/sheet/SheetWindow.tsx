import { createContext, type ReactNode, useContext } from 'react';
import { useFocusReturn } from '@/platform/input/focusReturn';
import { keyboard } from '@/platform/input/keyboard';
import { type MakesWay, useCoveringWindow } from '@/platform/views/coveringWindows';
import { ModalWindow } from '@/platform/views/modalWindow';
import { KeyboardFrame } from '@/ui/keyboard/KeyboardFrame';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { PortraitScreen } from '@/ui/viewport/PortraitScreen';
import { BrowserBackDepth } from '@/ui/viewport/useBrowserBack';
import { GestureRoot } from './GestureRoot';

/** Whether a sheet around this one already makes room for the keyboard. */
const Framed = createContext(false);

type Props = MakesWay & {
  children: ReactNode;
  /** Drawn over its parent, in place of a window of its own. */
  embedded: boolean;
  /** Keeps the sheet upright, or asks the person to turn the phone. An embedded sheet ignores this. */
  upright: boolean;
  /** Whether the `KeyboardFrame` makes room for the keyboard. Activity cards leave that to their band. */
  resize: boolean;
  /** Whether an embedded sheet gets a keyboard frame of its own, although a sheet around it has one. */
  ownFrame: boolean;
  onShow: () => void;
  requestClose: () => void;
};

/** Makes a sheet a layer above the one that it was opened from: the back key and notices go to this layer first. */
export function SheetWindow(props: Props) {
  const { children, embedded, upright, resize, ownFrame, onShow, requestClose, onPutAway, onReturn } = props;
  const noticeDepth = useContext(NoticeDepth);
  const backDepth = useContext(BrowserBackDepth);
  const framed = useContext(Framed) && embedded;
  useFocusReturn();

  let layer = children;
  if (!framed || ownFrame) {
    layer = (
      <KeyboardFrame resize={resize} style={{ flex: 1, width: '100%' }}>
        {layer}
      </KeyboardFrame>
    );
  }
  layer = <Framed value={resize || framed}>{layer}</Framed>;
  if (!embedded) {
    if (upright) {
      layer = (
        <PortraitScreen background="transparent" onClose={requestClose}>
          {layer}
        </PortraitScreen>
      );
    }
    layer = (
      <ModalWindow
        onShow={onShow}
        onPutAway={onPutAway}
        onReturn={onReturn}
        onRequestClose={() => {
          // Android tells only this window of the back key, but a layer inside or above it may have to close first.
          if (!dispatchAndroidBack(keyboard)) requestClose();
        }}
      >
        <GestureRoot>{layer}</GestureRoot>
      </ModalWindow>
    );
  }
  return (
    <NoticeDepth value={noticeDepth + 1}>
      <BrowserBackDepth value={backDepth + 2}>{layer}</BrowserBackDepth>
      {embedded && noticeDepth === 0 && <Cover onPutAway={onPutAway} onReturn={onReturn} />}
    </NoticeDepth>
  );
}

/** Reports that an embedded sheet covers the page. For other sheets, `ModalWindow` does so. */
function Cover(way: MakesWay) {
  useCoveringWindow(way);
  return null;
}
