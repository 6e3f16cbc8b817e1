import type { ImageSourcePropType } from 'react-native';

export const mascotArt = {
  hug: require('@/assets/mascot/generated/native/hug.png'),
  flirt: require('@/assets/mascot/generated/native/flirt.png'),
  hand: require('@/assets/mascot/generated/native/hand.png'),
  welcome: require('@/assets/mascot/generated/native/welcome.png'),
  /** Three frames side by side: the mascot's usual face, with its eyes closed, and smiling. */
  peek: require('@/assets/mascot/generated/native/peek.png'),
} satisfies Record<string, ImageSourcePropType>;
