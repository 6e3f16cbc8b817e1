import { notifications } from '@/platform/testing/phone/services';
import { pairedWalk } from './walk';

pairedWalk(
  'a session that has ended leaves no notices on the phone, and nobody in the way',
  async (phone) => {
    // Required here and not imported: `pairedWalk` prepares the phone first, and these modules read its settings.
    const { reportSessionFailure } = require('@/cloud/client/sessionValidity');
    const { getCloudClient } = require('@/cloud/deviceCloud');
    const { data } = await getCloudClient().auth.getSession();
    await phone.until(() => expect(notifications.getExpoPushTokenAsync).toHaveBeenCalled());
    const planned = [{ identifier: 'brenta-ritual-plan', content: {} }];
    jest
      .mocked<() => Promise<unknown>>(notifications.getAllScheduledNotificationsAsync)
      .mockResolvedValue(planned);

    reportSessionFailure(data.session.user.id);
    await phone.sees('Войти по email');
    await phone.reads('Срок входа истёк. Войди снова.');
    await phone.until(() => {
      expect(notifications.cancelScheduledNotificationAsync).toHaveBeenCalledWith('brenta-ritual-plan');
      expect(notifications.dismissAllNotificationsAsync).toHaveBeenCalled();
      // Otherwise the library would go on sending the address for push notices to its own service.
      expect(notifications.setAutoServerRegistrationEnabledAsync).toHaveBeenCalledWith(false);
      expect(notifications.unregisterForNotificationsAsync).toHaveBeenCalled();
    });

    await phone.press('Забыли пароль?', 'Восстановить пароль');
    await phone.sees('Новый пароль');
  },
);
