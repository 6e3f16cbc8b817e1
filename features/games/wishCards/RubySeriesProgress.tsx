/*
 * Shows how much of a series of three is done, as a bar with an optional caption such as «label ·
 * 2 / 3».
 */
import { View } from 'react-native';
import { SeriesBar } from '@/features/activities/deck/CardMeta';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

const SEGMENTS = 3;

type Props = { completed: number; label: string; showLabel?: boolean };

/**
 * `showLabel` hides just the caption: the bar gets the label as its title either way.
 */
export function RubySeriesProgress({ completed, label, showLabel = true }: Props) {
  return (
    <View>
      {showLabel && <Txt size={12} color={C.muted}>{`${label} · ${completed} / ${SEGMENTS}`}</Txt>}
      <SeriesBar series={{ title: label, index: completed, count: SEGMENTS }} />
    </View>
  );
}
