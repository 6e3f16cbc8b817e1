/*
 * Signs her in through a link that comes back from the page for choosing an account, takes her
 * through the questions, and then has an invitation link pair her with a partner. Both links reach
 * the application while it is running.
 */
import { openBrowserAsync } from 'expo-web-browser';
import { accepting, anna, celebration, inviting, notifications, questions } from '@/e2e/harness/people';
import { pass, walk } from './walk';

// No browser opens. The mock records the address, which the walk then hands to the back end.
jest.mock('expo-web-browser', () => ({ openBrowserAsync: jest.fn(async () => ({ type: 'opened' })) }));

walk('links that come while the application runs bring her in, and to him', async (phone, backEnd) => {
  await phone.press('Уже есть аккаунт? Войти', 'Продолжить с Google');
  // `until` tries again only after an exception, so a page that hasn't opened yet has to throw;
  // returning undefined would end the wait.
  const page = await phone.until(() => {
    const [opened] = jest.mocked(openBrowserAsync).mock.lastCall ?? [];
    if (!opened) throw new Error('No page has opened.');
    return opened;
  });
  // She looks into the application, and only then chooses her account.
  phone.comeBack();
  phone.follow(await backEnd.chooseOnGoogle(page, anna.email));

  await pass(phone, [
    ...questions(anna),
    { ...celebration, next: 'Продолжить' },
    { ...inviting, next: 'Приглашу позже' },
    notifications,
  ]);
  await phone.finds('tab', { name: 'Активности', selected: true });
  // The partner has to exist and invite first, because the link below carries the code that this
  // returns.
  const code = await backEnd.partnerInvites('Борис');
  phone.follow(`brenta://join?code=${code}`);
  await phone.sees(accepting.heading);
  await phone.reads('Борис');
  await phone.press(accepting.next);
  await phone.finds('button', { name: /^Пригласи партнёра, выполнено/ });
});
