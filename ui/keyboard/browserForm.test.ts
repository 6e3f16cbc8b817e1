import { revealRegistrationForm } from './browserForm';

const at = (top: number) => ({ getBoundingClientRect: () => ({ top }) });

test.each([
  ['a field further down comes up under the header', { top: 300 }, 238],
  ['the form stops at its end', { top: 900 }, 400],
  ['a field above stays where it is', { top: 60 }, 100],
  ['a button is no field', { top: 300, isField: false }, 100],
  ['the field of another form is left alone', { top: 300, inside: false }, 100],
])('%s', (_name, focused: { top: number; isField?: boolean; inside?: boolean }, expected) => {
  const { top, isField = true, inside = true } = focused;
  const scroller = {
    ...at(100),
    scrollTop: 100,
    scrollHeight: 1000,
    clientHeight: 600,
    contains: () => inside,
    ownerDocument: { activeElement: { ...at(top), matches: () => isField } },
  };
  revealRegistrationForm(scroller as unknown as HTMLElement, 50);
  expect(scroller.scrollTop).toBe(expected);
});
