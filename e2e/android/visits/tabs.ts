/*
 * Visits each tab and does what is typical there, as Анна, while Борис sends messages, notes and
 * wishes from his side. Each visit begins on the activities tab. Those that leave it end with
 * `backToActivities`, so the next one finds the same starting point.
 */
import type { Phone } from '@/e2e/android/phone';
import type { Story } from '@/e2e/android/walk';
import { wish } from '@/features/space/wishes/testing/wish';
import type { TabId } from '@/shell/navigation/tabs';
import { chatMessage } from '@/store/testing/pairState';

export async function backToActivities(phone: Phone) {
  await phone.leaves();
  phone.back();
  // Waits for the tab to be selected, not merely present.
  await phone.finds('tab', { name: 'Активности', selected: true });
}

export const tabs: Record<TabId, Story> = {
  async games(phone) {
    await phone.press(/^Какой настрой/, 'Показать', /^Сменить подборку/);
    await phone.sees('Что хочешь сейчас?');
  },

  async chat(phone, { partnerSends }) {
    await partnerSends({ type: 'MESSAGE', message: chatMessage({ from: 'partner', text: 'Чай?' }) });
    // The label contains the count, so this works only if the message just sent is the single
    // unread one.
    await phone.tap('tab', 'Диалог, непрочитанных: 1');
    await phone.reads(/^Чай\?/);
    await phone.write('Сообщение', 'С мятой');
    await phone.press('Отправить сообщение');
    await phone.reads(/^С мятой/);
    await phone.press('Поиск в чате');
    // «мят» is a part of «С мятой» but not of «Чай?». Once the search is closed, the other message
    // must be readable again.
    await phone.write('Поиск по переписке', 'мят');
    await phone.press('Закрыть поиск');
    await phone.reads(/^Чай\?/);
    await backToActivities(phone);
  },

  async play(phone) {
    await phone.tap('tab', 'Игры');
    await phone.press('Любовь — это…');
    await phone.sees('Правила игры');
    await backToActivities(phone);
  },

  async space(phone, { partnerSends }) {
    await phone.tap('tab', 'Наше');
    await phone.press('Сохранить момент');
    await phone.write('Твой ответ о моменте', 'Первый снег');
    await phone.press('Сохранить');
    await phone.reads('Момент сохранён.');
    await phone.reads('Первый снег');
    await phone.press('Выбрать год и месяц', 'К последним моментам');

    await phone.tap('tab', 'Заметки');
    await phone.reads('Что хочешь записать?');
    // The notes page is already open when the note is sent, so this also checks that a partner's
    // change reaches a visible page.
    await partnerSends({
      type: 'NOTE_SAVE',
      note: { id: 'shop', title: 'Продукты', text: 'Хлеб', color: '#403022' },
    });
    await phone.reads('Хлеб');

    await phone.tap('tab', 'Желания');
    await phone.reads('Чего тебе хочется?');
    await partnerSends({ type: 'WISH_SAVE', wish: wish({ imageKey: 'cabin' }) });
    await phone.press(/Доска желаний/);
    await phone.sees('Доска желаний');
    await backToActivities(phone);
  },
};
