/*
 * Follows touches through the watcher and counts how often it reports dragging.
 */
import { createKeyboardDrag } from './keyboardDrag';

test('a finger drags once, and only after it has gone somewhere', () => {
  const onDrag = jest.fn();
  const drag = createKeyboardDrag(onDrag);
  const told = () => onDrag.mock.calls.length;
  drag.start({ x: 0, y: 0 });
  drag.move({ x: 0, y: 11.9 });
  expect(told()).toBe(0);
  // Exactly 12 pixels already count. The report forgets the start, so 99 adds nothing.
  drag.move({ x: 12, y: 0 });
  drag.move({ x: 99, y: 0 });
  expect(told()).toBe(1);
  // A second finger ends it.
  drag.start({ x: 0, y: 0 });
  drag.move();
  drag.move({ x: 99, y: 0 });
  expect(told()).toBe(1);
});
