import { act, renderHook } from '@testing-library/react-native';
import { useWebDraft } from './useWebDraft';

test('a draft stays with its key, and is gone once there was another', () => {
  const { result, rerender } = renderHook(useWebDraft, { initialProps: 'anna' });
  act(() => result.current.set('Привет'));
  rerender('anna');
  expect(result.current.value).toBe('Привет');
  rerender('boris');
  expect(result.current.value).toBe('');
  rerender('anna');
  expect(result.current.value).toBe('');
});
