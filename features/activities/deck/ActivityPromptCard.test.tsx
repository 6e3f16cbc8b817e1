/*
 * Checks the front card from outside: its progress, its ways to the next card, its colours, and
 * how its text fits. The navigation context stands in for a deck's owner, and `Twins` moves its
 * own place when the card asks for the next one. The last two tests mount the bare face, because
 * they depend on its measurements and font size alone.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { AccessibilityInfo, Dimensions } from 'react-native';
import { catalogueCollections } from '@/domain/catalogue/liveCatalogue';
import { mountScreen } from '@/host/testing/mountScreen';
import { ActivityInteractionLocked, ActivityNavigation } from '@/ui/activity/activityContexts';
import { stackColor } from '@/ui/activity/cardPalettes';
import { ActivityCardSurface } from './ActivityCardSurface';
import { ActivityPortalFace } from './ActivityPortalFace';
import { ActivityPromptCard } from './ActivityPromptCard';

const onward = () => screen.getByRole('button', { name: 'Следующая карточка' });

test.each([
  ['3 из 7', 'Шаг 3 из 7'],
  ['3/7', 'Шаг 3 из 7'],
  ['0 / 5', 'Шаг 1 из 5'],
  ['1 / 1', undefined],
  ['скоро', undefined],
])('the step "%s" is read out as %s', async (progress, label) => {
  await mountScreen(<ActivityPromptCard title="Вопрос" progress={progress} />);
  expect(screen.queryByLabelText(/^Шаг \d/)?.props['aria-label']).toBe(label);
});

test('a series counts what is done, in whatever order', async () => {
  // The first and third steps are done, so the bar shows 2 of 3, although the second is still
  // open.
  const series = { index: 1, count: 3, completed: [true, false, true] };
  await mountScreen(
    <ActivityNavigation value={{ series, progress: '2 / 3' }}>
      <ActivityPromptCard title="Вопрос" />
    </ActivityNavigation>,
  );
  expect(screen.getByRole('progressbar', { name: 'Шаги серии' })).toHaveAccessibilityValue({
    now: 2,
    max: 3,
  });
  expect(screen.queryByText('2 / 3')).toBeNull();
  // The context doesn't set `canNext`.
  expect(onward()).toBeDisabled();
});

/**
 * Neighbours have the same title, so only the place tells them apart. `series` has no `completed`
 * here, and the bar then shows the index: one step on from 0 gives 1.
 */
function Twins({ locked }: { locked: boolean }) {
  const [place, setPlace] = useState(0);
  const next = () => setPlace(place + 1);
  const series = { index: place, count: 3 };
  return (
    <ActivityInteractionLocked value={locked}>
      <ActivityNavigation
        value={{ stackPosition: place, canNext: true, next, series, nextPreview: { title: 'Вопрос' } }}
      >
        <ActivityPromptCard title="Вопрос" />
      </ActivityNavigation>
    </ActivityInteractionLocked>
  );
}

test('neighbours that read the same are leafed through, unless the deck is locked', async () => {
  await mountScreen(<Twins locked={false} />, { reducedMotion: true });
  for (const now of [1, 2]) {
    fireEvent.press(onward());
    await waitFor(() => expect(screen.getByRole('progressbar')).toHaveAccessibilityValue({ now }));
  }
  screen.rerender(<Twins locked />);
  expect(onward()).toBeDisabled();
});

test('who listens to the screen leafs by the title, and goes on with the next one', async () => {
  // Calls from earlier tests would spoil the counts below, so the mock is cleared first.
  const focus = jest.mocked(AccessibilityInfo.sendAccessibilityEvent).mockClear();
  await mountScreen(<Twins locked={false} />, { reducedMotion: true });
  const title = () => screen.getByText('Вопрос');
  const offered = () => title().props.accessibilityActions.map(({ label }: { label: string }) => label);
  // No previous card is offered, because `Twins` doesn't set `canPrevious`.
  expect(offered()).toEqual(['Следующая карточка']);
  expect(focus).not.toHaveBeenCalled();
  fireEvent(title(), 'accessibilityAction', { nativeEvent: { actionName: 'next' } });
  await waitFor(() => expect(screen.getByRole('progressbar')).toHaveAccessibilityValue({ now: 1 }));
  // Mounting left the focus alone. Arriving at the next card moves it once, and the lock below
  // must not move it again.
  expect(focus).toHaveBeenCalledTimes(1);
  screen.rerender(<Twins locked />);
  expect(offered()).toEqual([]);
  expect(focus).toHaveBeenCalledTimes(1);
});

test('a card has the colours of its collection, unless its kind has its own', async () => {
  const category = catalogueCollections.find(({ categoryId }) => categoryId === 'fun')?.title;
  // `UNSAFE_getByType` throws if there are several matches, so this also relies on a single paper
  // being drawn.
  const color = () => screen.UNSAFE_getByType(ActivityCardSurface).props.color;
  await mountScreen(<ActivityPromptCard title="Вопрос" category={category} />);
  expect(color()).toBe(stackColor(0, 'fun'));
  screen.rerender(<ActivityPromptCard title="Вопрос" category={category} kindLabel="Свидание" />);
  expect(color()).toBe(stackColor(0, 'dates'));
});

test('a face scrolls once its text has proved longer than its room, and a new text is judged anew', async () => {
  const report = jest.fn();
  const face = (title: string) => (
    <ActivityPortalFace
      title={title}
      description={title}
      matched
      width={300}
      height={392}
      onScrollableChange={report}
    />
  );
  // The test renderer does no layout, so the height of the column is reported by hand.
  const measure = (height: number) =>
    fireEvent(screen.getByTestId('activity-card-column'), 'layout', { nativeEvent: { layout: { height } } });
  await mountScreen(face('Смотри https://example.com/a'));
  // The description equals the title, so the face leaves it out.
  expect(screen.getAllByText(/^Смотри/)).toHaveLength(1);
  // Without `active` the face isn't usable, and its link is disabled.
  expect(screen.getByRole('link', { name: 'Открыть example.com' })).toBeDisabled();
  // The column may be up to 2 higher than its room before it counts as longer. 302 still fits and
  // 303 doesn't.
  measure(302);
  expect(report).toHaveBeenLastCalledWith(false);
  measure(303);
  expect(report).toHaveBeenLastCalledWith(true);
  // The measurement belongs to the old text. Until the new one is measured, the estimate decides,
  // and it says that this short title fits.
  screen.rerender(face('Другое'));
  expect(report).toHaveBeenLastCalledWith(false);
});

// With a font scale of 2, the smallest title size is 12 × 2 = 24. The short title is already
// larger and stays at 32. The long one is raised to 24. In the third, the first word wouldn't fit
// on a line at 24, so the size drops to 22.
test.each([
  ['Куда пойдём?', 32],
  ['И так далее. '.repeat(40), 24],
  [`Сфотографировавшись, ${'и так далее. '.repeat(40)}`, 22],
])(
  'in the largest letters a title grows only where it was small, and no word breaks (%#)',
  async (title, size) => {
    Dimensions.set({ window: { ...Dimensions.get('window'), fontScale: 2 } });
    await mountScreen(<ActivityPortalFace title={title} width={300} height={348} />);
    const shown = screen.getByText(title);
    expect(shown).toHaveStyle({ fontSize: size });
    // The size already takes the font scale into account. Scaled again by the system, 24 would be
    // drawn as 48.
    expect(shown).toHaveProp('allowFontScaling', false);
  },
);
