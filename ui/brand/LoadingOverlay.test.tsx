/*
 * Nests two overlays around a page that listens for the back key, then uncovers them from the
 * outside in. The tree keeps its shape across rerenders, so the page stays mounted throughout and
 * its handler must stay silent until both covers are gone.
 */
import { act, render, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import { dispatchAndroidBack } from '@/ui/viewport/backRegistry';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { LoadingOverlay } from './LoadingOverlay';

const pressBack = () => act(() => dispatchAndroidBack());

function Page({ close }: { close: () => void }) {
  useBrowserBack(true, close);
  return <Text>Страница</Text>;
}

test('of overlays in each other only the outermost covers, and keeps the back key from what it hides', () => {
  const close = jest.fn();
  const picture = (outer: boolean, inner: boolean) => (
    <LoadingOverlay visible={outer} startup>
      <LoadingOverlay visible={inner}>
        <Page close={close} />
      </LoadingOverlay>
    </LoadingOverlay>
  );
  render(picture(true, true));
  // `getByRole` throws on more than one match, so this also proves that the inner overlay draws no
  // second cover.
  expect(screen.getByRole('progressbar')).toHaveAccessibleName('Загружаем Kerno');
  expect(screen.queryByText('Страница')).toBeNull();
  pressBack();
  screen.rerender(picture(false, true));
  expect(screen.getByRole('progressbar')).toHaveAccessibleName('Загрузка');
  pressBack();
  expect(close).not.toHaveBeenCalled();
  screen.rerender(picture(false, false));
  expect(screen.queryByRole('progressbar')).toBeNull();
  expect(screen.getByText('Страница')).toBeVisible();
  // With both overlays gone the page's handler gets the key again; exactly one call shows that
  // neither earlier press reached it.
  pressBack();
  expect(close).toHaveBeenCalledTimes(1);
});
