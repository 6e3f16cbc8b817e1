import { useContext, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import { ChatEntranceContext } from '@/host/tabs/chatEntrance';
import { shouldFinishEdgeSwipe } from '@/host/tabs/edgeSwipe';
import { useEdgePull } from '@/host/tabs/useEdgePull';
import { keyboard } from '@/platform/input/keyboard';

type Props = {
  enabled: boolean;
  /** The width of the scene over which the dialogue comes in. */
  width: number;
  onOpen: () => void;
  onCancel: () => void;
  onCommit: () => void;
};

const WIDTH = 18;

/** The strip at the left edge from which a finger pulls the dialogue in. */
export function ChatOpenEdge({ enabled, width, onOpen, onCancel, onCommit }: Props) {
  const entrance = useContext(ChatEntranceContext);
  const touchable = enabled || Boolean(entrance?.active);
  // While a finger pulls, the strip is as wide as the screen: a browser reports a finger only while it is over the
  // view.
  const [touched, setTouched] = useState(false);
  const pull = useEdgePull({
    enabled: touchable,
    edge: 'left',
    width: WIDTH,
    touch: setTouched,
    begin() {
      keyboard.dismiss();
      entrance?.begin();
      onOpen();
    },
    move: (dx) => entrance?.move(dx),
    end(dx, dy, speed) {
      const opens = speed !== undefined && shouldFinishEdgeSwipe(dx, dy, speed, width);
      entrance?.finish(opens, onCancel, onCommit);
    },
  });
  return (
    <GestureDetector gesture={pull}>
      <View
        aria-hidden
        style={[styles.edge, touched && styles.touched, { pointerEvents: touchable ? 'auto' : 'none' }]}
      />
    </GestureDetector>
  );
}

const styles = StyleSheet.create({
  edge: { position: 'absolute', top: 0, bottom: 0, left: 0, width: WIDTH, zIndex: 30 },
  touched: { width: '100%' },
});
