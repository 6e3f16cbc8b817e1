import type { StyleProp, ViewStyle } from 'react-native';
import { haptic } from '@/platform/input/haptic';

/** A collection of the catalogue, or a game that is shown as one. */
export type TileCollection = { id: string; title: string; cover?: { icon?: string; photo?: string } };

export type TileProps = {
  collection: TileCollection;
  onOpen: () => void;
  adult?: boolean;
  style?: StyleProp<ViewStyle>;
};

export function openTile(onOpen: () => void): void {
  haptic();
  onOpen();
}
