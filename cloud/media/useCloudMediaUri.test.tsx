import { act, renderHook } from '@testing-library/react-native';
import { setCloudMedia } from './deviceMedia';
import { useCloudMediaUri } from './useCloudMediaUri';

jest.mock('@/platform/files/files', () => {
  const { memoryFiles } = jest.requireActual('@/platform/testing/memoryFiles');
  const content = { base64: 'AAAA', mimeType: 'image/jpeg' };
  return {
    files: memoryFiles({}, { 'https://example.com/a.jpg': content }),
    fileDisplay: { shownAddress: (address: string) => address, watchShownAddresses: () => () => {} },
  };
});

const reference = 'brenta-file:remote/a.jpg';

test('a view shows a picture as soon as there is an address, then the copy of it', async () => {
  const { result, rerender } = renderHook((address: string | undefined) => useCloudMediaUri(address), {
    initialProps: reference,
  });
  expect(result.current).toBe('');
  act(() => setCloudMedia('anna', { [reference]: 'https://example.com/a.jpg' }, []));
  expect(result.current).toBe('https://example.com/a.jpg');
  await act(() => new Promise((resolve) => setImmediate(resolve)));
  expect(result.current).toBe('file:///app/documents/brenta-cloud-media/anna/a.jpg');

  rerender('https://example.com/b.jpg');
  expect(result.current).toBe('https://example.com/b.jpg');
  rerender(undefined);
  expect(result.current).toBeUndefined();
});
