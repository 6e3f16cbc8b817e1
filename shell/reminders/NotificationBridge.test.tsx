import { act } from '@testing-library/react-native';
import { subscribeToNotifications } from '@/cloud/notifications/deviceNotifications';
import { catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import { messageTarget, type OpenTarget } from '@/domain/dialogue/notifications';
import { wish } from '@/features/space/wishes/testing/wish';
import { mountScreen } from '@/host/testing/mountScreen';
import { NotificationBridge } from './NotificationBridge';

jest.mock('@/cloud/notifications/deviceNotifications', () => ({
  clearRetiredNotifications: async () => {},
  flushPushOpens: async () => {},
  scheduleRitualReminders: async () => {},
  subscribeToNotifications: jest.fn(() => () => {}),
}));

const tapOn = (target: OpenTarget) =>
  act(() => jest.mocked(subscribeToNotifications).mock.lastCall?.[0](target));

test('the invitation to a secret date opens, which is in no calendar', async () => {
  const onOpen = jest.fn();
  const app = await mountScreen(<NotificationBridge onOpen={onOpen} />);
  app.partner({
    type: 'DATE_SURPRISE_CREATE',
    id: 'secret',
    materialId: catalogueMaterials.find(({ date, adult }) => date && !adult)?.id ?? '',
    scheduledAt: Date.now() + 86_400_000,
    preparation: '',
    leadMinutes: null,
    timezone: 'Europe/Moscow',
  });
  const [invitation] = app.state().messages;
  const target = invitation && messageTarget(invitation);
  expect(target).toMatchObject({ targetId: 'date-surprise:secret' });
  tapOn(target as OpenTarget);
  expect(onOpen.mock.calls).toEqual([[target]]);
});

test('a notice that is quicker than what it tells of opens that once it has come', async () => {
  const onOpen = jest.fn();
  const app = await mountScreen(<NotificationBridge onOpen={onOpen} />);
  const target = { eventKind: 'wish', targetId: 'sea' };
  tapOn(target);
  expect(onOpen).not.toHaveBeenCalled();
  app.partner({ type: 'WISH_ADD', wish: wish() });
  await act(async () => new Promise((resolve) => setTimeout(resolve, 10)));
  expect(onOpen.mock.calls).toEqual([[target]]);

  tapOn({ gameId: 'draw' });
  expect(onOpen).toHaveBeenCalledTimes(2);

  jest.useFakeTimers();
  tapOn({ eventKind: 'note', targetId: 'gone' });
  act(() => jest.advanceTimersByTime(5000));
  expect(onOpen).toHaveBeenCalledTimes(2);
  expect(app.toasts).toEqual(['Запись не открылась: её удалили или нет связи.']);
  jest.useRealTimers();
});
