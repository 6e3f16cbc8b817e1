import type { CloudCall } from '@/store/functionContract';
import { createZoneFirst } from './zoneFirst';

test('after a flight the server hears of the zone once, and before all else', async () => {
  let zone = 'Asia/Vladivostok';
  let online = true;
  const asked: string[] = [];
  const server = (async (operation: string, params: { timezone?: string } = {}) => {
    if (!online) throw new Error('NETWORK_UNAVAILABLE');
    asked.push([operation, params.timezone].filter(Boolean).join(' '));
  }) as unknown as CloudCall;
  const { call, beginWithZone } = createZoneFirst(server, () => zone);
  beginWithZone('anna', zone);
  await call('push_remove', { token: '' }, 'anna');

  zone = 'Europe/Moscow';
  online = false;
  await expect(call('push_remove', { token: '' }, 'anna')).rejects.toThrow('NETWORK_UNAVAILABLE');
  online = true;
  await Promise.all([call('push_remove', { token: '' }, 'anna'), call('account_action_preview', {}, 'anna')]);
  // An older copy of the profile changes nothing.
  beginWithZone('anna', 'Asia/Vladivostok');
  await call('push_remove', { token: '' }, 'anna');
  expect(asked).toEqual([
    'push_remove',
    'profile Europe/Moscow',
    'push_remove',
    'account_action_preview',
    'push_remove',
  ]);
});
