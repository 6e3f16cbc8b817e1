import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { useContext } from 'react';
import { AccessibilityInfo, Text } from 'react-native';
import type { OnboardingStep } from '@/features/onboarding/contract/steps';
import { MotionProvider } from '@/ui/motion/MotionProvider';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { OnboardingFlowTransition } from './OnboardingFlowTransition';
import { OnboardingPage } from './OnboardingPage';
import { PagePresentationReady } from './PageTransition';

const back = jest.fn();

function Page({ step }: { step: OnboardingStep }) {
  const ready = useContext(PagePresentationReady);
  return (
    <OnboardingPage question={step} step={1} onBack={() => back(step)}>
      <Text>{ready ? 'на месте' : 'в пути'}</Text>
    </OnboardingPage>
  );
}

const flow = (step: OnboardingStep, authInFlow = false) => (
  <MotionProvider>
    <OnboardingFlowTransition
      step={step}
      authInFlow={authInFlow}
      render={(shown) => <Page key={shown} step={shown} />}
    />
  </MotionProvider>
);

async function open(step: OnboardingStep, reduced = false) {
  jest.spyOn(AccessibilityInfo, 'isReduceMotionEnabled').mockResolvedValue(reduced);
  render(flow(step));
  await act(async () => {});
}

const wait = (time: number) => act(() => jest.advanceTimersByTime(time));
const pressBack = () => act(() => void dispatchAndroidBack());
const pages = (hidden = false) =>
  screen.getAllByRole('heading', { includeHiddenElements: hidden }).map(({ props }) => props.children);

beforeEach(() => {
  jest.useFakeTimers();
  back.mockClear();
});

test('a page slides in over the old one, and nothing can be pressed meanwhile', async () => {
  await open('welcome');
  expect(screen.getByText('на месте')).toBeVisible();
  screen.rerender(flow('profile'));
  expect([pages(), pages(true)]).toEqual([['profile'], ['welcome', 'profile']]);
  expect(screen.getByText('в пути')).toBeVisible();
  pressBack();
  expect(back).not.toHaveBeenCalled();

  // Back again before it has arrived.
  screen.rerender(flow('welcome'));
  expect(pages(true)).toEqual(['profile', 'welcome']);
  wait(400);
  expect(pages(true)).toEqual(['welcome']);
  expect(screen.getByText('на месте')).toBeVisible();
  pressBack();
  expect(back.mock.calls).toEqual([['welcome']]);
});

test('the questions change under one header, whose arrow does what the page of the moment would', async () => {
  await open('profile');
  const bar = () => screen.getByRole('progressbar').props['aria-valuenow'];
  expect(screen.getAllByRole('button', { name: 'Назад' })).toHaveLength(1);
  screen.rerender(flow('photo'));
  expect([pages(), bar()]).toEqual([['profile'], 25]);
  wait(200);
  expect([pages(), bar()]).toEqual([['photo'], 46]);
  wait(300);
  screen.rerender(flow('birthday'));
  expect([pages(), bar()]).toEqual([['birthday'], 63]);
  fireEvent.press(screen.getByRole('button', { name: 'Назад' }));
  pressBack();
  expect(back.mock.calls).toEqual([['birthday'], ['birthday']]);
});

test('creating an account belongs to the questions, signing in does not', async () => {
  await open('celebration');
  screen.rerender(flow('auth', true));
  expect(pages(true)).toEqual(['celebration']);
  wait(500);
  expect(pages(true)).toEqual(['auth']);
  screen.rerender(flow('auth'));
  expect(pages(true)).toEqual(['auth', 'auth']);
});

test('whoever wants no motion gets every page at once', async () => {
  await open('welcome', true);
  for (const step of ['profile', 'photo', 'welcome'] as const) {
    screen.rerender(flow(step));
    expect(pages(true)).toEqual([step]);
  }
});
