/*
 * Holds the texts for failed attempts to turn notifications on, one table for each place that
 * offers it. `usePushAttempt` takes the message of the thrown error as the key and falls back to
 * `other`. So a key has to match the thrown code exactly, and a code without an entry, such as
 * ACCOUNT_CHANGED, gets the general text.
 */
import { developmentClientNotice } from '@/features/onboarding/contract/smallTexts';

/** What the person reads when notifications couldn't be turned on: by the code of the failure, or `other`. */
export type PushProblems = { other: string } & Record<string, string>;

const NOT_CONNECTED = 'Не удалось подключить уведомления. Проверь интернет и попробуй ещё раз.';

export const settingsProblems: PushProblems = {
  PUSH_DENIED: 'Разреши уведомления для «Kerno» в настройках устройства.',
  PUSH_NEEDS_BUILD: 'Уведомления доступны в установленной сборке приложения.',
  other: NOT_CONNECTED,
};

export const webProblems: PushProblems = {
  WEB_PUSH_INSTALL:
    'Нажми «Поделиться» → «На экран „Домой“» или «Добавить на главный экран». Затем открой Kerno с новой иконки.',
  WEB_PUSH_DENIED: 'Уведомления запрещены. Разреши их для «Kerno» в настройках уведомлений устройства.',
  WEB_PUSH_UNSUPPORTED:
    'Этот браузер не поддерживает push. На iPhone открой «Kerno» с экрана «Домой» (iOS 16.4 или новее).',
  WEB_PUSH_SUBSCRIBE_FAILED:
    'Не удалось подключить push. На iPhone открой Kerno с иконки на экране «Домой» и попробуй ещё раз.',
  WEB_PUSH_WORKER_TIMEOUT:
    'Приложение ещё обновляется. Проверь интернет и повтори нажатие через несколько секунд.',
  other: NOT_CONNECTED,
};

/**
 * The spread has to come first, so that the entries below it replace those of `webProblems`.
 * WEB_PUSH_DENIED, for one, is kept from there.
 */
export const promptProblems: PushProblems = {
  ...webProblems,
  WEB_PUSH_UNSUPPORTED:
    'Этот браузер не поддерживает push. На iPhone открой приложение с экрана «Домой» (iOS 16.4 или новее).',
  PUSH_NEEDS_BUILD: `Удалённые уведомления работают в установленной сборке приложения. ${developmentClientNotice}`,
  other: 'Не удалось включить доставку. Можно продолжить и включить её позже.',
};
