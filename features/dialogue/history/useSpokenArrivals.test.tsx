/*
 * Checks what `useSpokenArrivals` hands to the screen reader, by rendering the hook alone and
 * collecting the calls of `announceForAccessibility`. That function has to be a Jest mock already,
 * since `jest.mocked` changes just its type. Each test clears the earlier calls and compares the
 * whole list, so an extra announcement fails as well.
 */
import { renderHook } from '@testing-library/react-native';
import { AccessibilityInfo } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';
import { chatMessage } from '@/store/testing/pairState';
import { useSpokenArrivals } from './useSpokenArrivals';

const names = { activePerson: 'me', selfName: 'Аня', partnerName: 'Олег' } as const;
const question = { id: 'q', from: 'system', scenarioSessionId: 's' } as const;
/**
 * Both versions share the id `q`, by which the hook recognises a question that it has seen closed.
 */
const closed = chatMessage({ ...question, text: 'Горы или море?', scenarioReveal: false });
const opened = chatMessage({ ...question, text: 'Горы или море?\n\nОлег: Горы', scenarioReveal: true });

test('answers that open in front of the reader are read out once, and those that were open are not', () => {
  const say = jest.mocked(AccessibilityInfo.announceForAccessibility).mockClear();
  const hook = renderHook(
    ({ shown, active }: { shown: ChatMessage[]; active: boolean }) =>
      useSpokenArrivals(names, shown, new Set(), active),
    { initialProps: { shown: [opened], active: true } },
  );
  // While inactive, the hook remembers no closed question, so the opening in the next render stays
  // silent.
  hook.rerender({ shown: [closed], active: false });
  hook.rerender({ shown: [opened], active: true });
  expect(say).not.toHaveBeenCalled();

  // This time the closed question is seen while active, so its opening is announced. The render
  // after that has a longer list but no remembered question, and adds nothing.
  hook.rerender({ shown: [closed], active: true });
  hook.rerender({ shown: [opened], active: true });
  hook.rerender({ shown: [opened, chatMessage()], active: true });
  expect(say.mock.calls).toEqual([[opened.text]]);
});

test('whoever has invited the other one does not hear it as news', () => {
  const say = jest.mocked(AccessibilityInfo.announceForAccessibility).mockClear();
  const invitation = (id: string, notificationFor: Person) =>
    chatMessage({ id, from: 'system', text: `Приглашаю: ${id}`, notificationFor });
  // Both ids count as arrived below, so `notificationFor` alone makes the difference.
  const shown = [invitation('sent', 'partner'), invitation('received', 'me')];
  renderHook(() => useSpokenArrivals(names, shown, new Set(['sent', 'received']), true));
  expect(say.mock.calls).toEqual([['Приглашаю: received']]);
});

test("the partner's reaction is read out when it comes, and not when its message does", () => {
  const say = jest.mocked(AccessibilityInfo.announceForAccessibility).mockClear();
  // The hook finds the earlier reactions by message id, so `own` has to give the same id each
  // time.
  const own = (...partner: string[]) => chatMessage({ from: 'me', text: 'Паста', reactions: { partner } });
  const hook = renderHook(
    ({ shown }: { shown: ChatMessage[] }) => useSpokenArrivals(names, shown, new Set(), true),
    { initialProps: { shown: [own('🔥')] } },
  );
  // The 🔥 of the first render had nothing to be compared with and was silent. Here ❤️ is the one
  // addition. The next render merely takes 🔥 away, which isn't announced.
  hook.rerender({ shown: [own('🔥', '❤️')] });
  hook.rerender({ shown: [own('❤️')] });
  expect(say.mock.calls).toEqual([['Олег: ❤️ на «Паста»']]);
});
