import { act, renderHook } from '@testing-library/react-native';
import { setCloudMedia } from '@/cloud/media/deviceMedia';
import { useMediaPreview } from './useMediaPreview';

test('a file that the server lists only later is found then', async () => {
  const reference = 'brenta-file:remote/sea.jpg';
  const { result } = renderHook(() => useMediaPreview(reference));
  await act(async () => {});
  expect(result.current).toEqual({ address: '', failed: true });

  await act(async () => setCloudMedia('anna', { [reference]: 'https://example.com/sea.jpg' }));
  expect(result.current).toEqual({ address: 'https://example.com/sea.jpg', failed: false });
});
