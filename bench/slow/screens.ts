import type { Page } from 'playwright-core';
import { press } from '@/e2e/harness/people';
import { openShelf } from '@/e2e/steps/space';
import type { Press } from './presses';

const button = (name: string | RegExp) => (phone: Page) => phone.getByRole('button', { name }).first();
const tab = (name: string) => (phone: Page) => phone.getByRole('tab', { name });
const close = (phone: Page) => press(phone, 'Закрыть');

export const COLLECTION = 'Какой настрой?';
const EDITOR = 'iframe[title="Редактор заметки"]';

export const screens: Press[] = [
  {
    name: 'a sheet',
    limit: 3,
    press: button('Общие рубины'),
    shown: '[role=dialog]',
    after: close,
  },
  {
    name: 'all that is in a sheet',
    limit: 5,
    press: button('Общие рубины'),
    shown: '//*[text()="История"]',
    after: close,
  },
  {
    name: 'a collection',
    limit: 3.5,
    once: async (phone) => {
      await button(COLLECTION)(phone).click();
      await press(phone, 'Показать');
      await press(phone, 'Закрыть');
    },
    press: button(COLLECTION),
    shown: '[data-testid=activity-collection-intro]',
    after: close,
  },
  {
    name: 'a page of «Наше»',
    limit: 1.5,
    before: (phone) => openShelf(phone, 'Моменты'),
    press: tab('Заметки'),
    shown: '//*[starts-with(text(), "Заметка №")]',
  },
  {
    name: 'a new note',
    limit: 3,
    before: (phone) => openShelf(phone, 'Заметки'),
    press: button('Добавить заметку'),
    shown: EDITOR,
    after: close,
  },
];
