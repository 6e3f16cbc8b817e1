import { render } from '@testing-library/react-native';
import { createRef } from 'react';
import { Pressable, Text, View } from 'react-native';
import Animated, { makeMutable, useAnimatedStyle, withTiming } from 'react-native-reanimated';
import { scheduleOnRN } from 'react-native-worklets';
import { takeRefusals } from './refusals';

const half = (value: number) => value / 2;
const tools = { half };
const page = { progress: makeMutable(0), content: <View /> };
const ref = createRef<number>();

function Moving({ use }: { use: () => object }) {
  return <Animated.View style={use()} />;
}
const moving = (use: () => object) => <Moving use={use} />;

test.each([
  ['calls `half`', moving(() => useAnimatedStyle(() => ({ opacity: half(1) })))],
  ['calls `tools.half`', moving(() => useAnimatedStyle(() => ({ opacity: tools.half(1) })))],
  ['hands on `half`', moving(() => useAnimatedStyle(() => ({ opacity: [1].map(half)[0] })))],
  ['the element `page.content`', moving(() => useAnimatedStyle(() => ({ opacity: page.progress.get() })))],
  ['the ref `ref`', moving(() => useAnimatedStyle(() => ({ opacity: ref.current ?? 1 })))],
  ['transformOrigin', <Animated.View key="" style={{ transformOrigin: '30.5% 59.5%' }} />],
  ['backgroundColor', <Pressable key="" style={() => ({ backgroundColor: 'var(--paper)' })} />],
  ['A `tabIndex`', <Pressable key="" tabIndex={-1} aria-label="Закрыть" />],
  ['Nobody hears of "Нет"', <Text key="" role="alert" aria-label="Нет" />],
  ['An italic', <Text key="" style={{ fontFamily: 'Manrope_700Bold', fontStyle: 'italic' }} />],
  ['this header', <View key="" style={{ position: 'absolute', top: 0, left: 0, right: 0, zIndex: 1 }} />],
  ['The text "0"', <View key="">{[].length}</View>],
])('a phone refuses: %s', (fault, element) => {
  render(element);
  expect(takeRefusals()).toEqual([expect.stringContaining(fault)]);
});

test('a worklet may go back with a plain function, but not with one of its own', () => {
  withTiming(1, {}, () => {
    if (half) scheduleOnRN(half, 1);
  });
  expect(takeRefusals()).toEqual([]);
  withTiming(1, {}, () => scheduleOnRN(() => half));
  expect(takeRefusals()).toEqual([expect.stringContaining('made itself')]);
});
