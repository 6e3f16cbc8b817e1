import { useContext, useLayoutEffect, useRef, useState } from 'react';
import { type GestureResponderEvent, PanResponder, StyleSheet, View } from 'react-native';
import { ChatEntranceContext } from '../../host/chatEntrance';
import { shouldFinishEdgeSwipe, shouldStartEdgeSwipe } from '../../host/edgeSwipe';
import { keyboard } from '../../platform/keyboard';

type Props = {
  enabled: boolean;
  /** Of the scene that the dialogue comes in over. */
  width: number;
  onOpen: () => void;
  onCancel: () => void;
  onCommit: () => void;
};

/** The strip at the left edge from which a finger pulls the dialogue in. */
export function ChatOpenEdge(props: Props) {
  const entrance = useContext(ChatEntranceContext);
  const latest = useRef({ ...props, entrance });
  useLayoutEffect(() => {
    latest.current = { ...props, entrance };
  });
  const [responder] = useState(() => followFinger(() => latest.current));

  const touchable = props.enabled || entrance?.active;
  return (
    <View
      {...responder.panHandlers}
      aria-hidden
      style={[styles.edge, { pointerEvents: touchable ? 'auto' : 'none' }]}
    />
  );
}

type Current = Props & { entrance: React.ContextType<typeof ChatEntranceContext> };

function followFinger(current: () => Current) {
  const start = { x: 0, y: 0 };
  let dragging = false;

  const travel = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) =>
    [pageX - start.x, pageY - start.y] as const;
  const opens = (event: GestureResponderEvent) =>
    current().enabled && shouldStartEdgeSwipe(0, ...travel(event));
  const begin = () => {
    dragging = true;
    keyboard.dismiss();
    current().entrance?.begin();
    current().onOpen();
  };
  const end = (opened: boolean) => {
    if (!dragging) return;
    dragging = false;
    const { entrance, onCancel, onCommit } = current();
    entrance?.finish(opened, onCancel, onCommit);
  };

  return PanResponder.create({
    onStartShouldSetPanResponderCapture({ nativeEvent: { pageX, pageY } }) {
      start.x = pageX;
      start.y = pageY;
      return false;
    },
    onMoveShouldSetPanResponder: opens,
    onPanResponderGrant: begin,
    onPanResponderMove(event) {
      if (dragging) current().entrance?.move(travel(event)[0]);
      else if (opens(event)) begin();
    },
    onPanResponderRelease(event, { vx }) {
      end(shouldFinishEdgeSwipe(...travel(event), vx, current().width));
    },
    onPanResponderTerminate: () => end(false),
    onPanResponderTerminationRequest: () => false,
  });
}

const styles = StyleSheet.create({
  edge: { position: 'absolute', top: 0, bottom: 0, left: 0, width: 18, zIndex: 30 },
});
