/*
 * Renders the same blur before its target, inside it, and in a window opened inside it, then looks
 * at which of the three were given a view to show.
 */
import { render, screen } from '@testing-library/react-native';
import { BlurView } from 'expo-blur';
import { createRef } from 'react';
import type { View } from 'react-native';
import { ModalWindow } from '@/platform/views/modalWindow';
import { BlurTarget, LiveBlur } from './blur';

const ignore = () => {};

test('a blur finds a target that stands after it, and never takes one that it lies in', () => {
  const target = createRef<View>();
  const blur = <LiveBlur target={target} tint="dark" intensity={50} />;
  render(
    <>
      {blur}
      <BlurTarget ref={target}>
        {blur}
        <ModalWindow onShow={ignore} onRequestClose={ignore} onPutAway={ignore}>
          {blur}
        </ModalWindow>
      </BlurTarget>
    </>,
    { createNodeMock: () => ({}) },
  );
  const found = screen.UNSAFE_getAllByType(BlurView).map(({ props }) => Boolean(props.blurTarget?.current));
  // In the order of the tree: the one in the window may use the target again, although the window
  // is written inside it.
  expect(found).toEqual([true, false, true]);
});
