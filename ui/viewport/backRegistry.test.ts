/*
 * Checks which layer a press of the back key closes, and that an open keyboard uses up the press.
 * The registry is shared by the whole module, so each test unregisters its layers before it ends.
 */
import { dispatchAndroidBack, registerAndroidBack } from './backRegistry';

test('the back key closes the deepest layer, and among equals the latest', () => {
  const closed: string[] = [];
  const layer = (name: string, depth?: number) => {
    const unregister = registerAndroidBack(() => closed.push(name), depth);
    return unregister;
  };
  const layers = [layer('sheet', 1), layer('page'), layer('menu', 1), layer('tab')];
  expect(dispatchAndroidBack()).toBe(true);
  layers[2]?.();
  // The entry is already gone, so this must do nothing. An unchecked `splice(-1, 1)` would remove
  // the newest entry, `tab`, instead.
  layers[2]?.();
  dispatchAndroidBack();
  layers[0]?.();
  dispatchAndroidBack();
  expect(closed).toEqual(['menu', 'sheet', 'tab']);
  for (const unregister of layers) unregister();
  expect(dispatchAndroidBack()).toBe(false);
});

test('an open keyboard is all that a press puts away', () => {
  const close = jest.fn();
  const unregister = registerAndroidBack(close);
  let visible = true;
  // Dismissing flips `visible`, so the second press finds no keyboard and reaches the layer.
  const keyboard = { isVisible: () => visible, dismiss: () => (visible = false) };
  expect(dispatchAndroidBack(keyboard)).toBe(true);
  expect(close).not.toHaveBeenCalled();
  dispatchAndroidBack(keyboard);
  expect(close).toHaveBeenCalledTimes(1);
  unregister();
});
