import type { SyncPhase } from '@/cloud/outbox/outboxItems';

export const aiTexts = {
  AI_NOT_CONFIGURED: 'Создание подборки пока недоступно. Попробуй позже.',
  AI_MORE_CONTEXT:
    'Пока мало личных историй. Добавьте общие желания, заметки или расскажите друг другу о важном.',
  AI_BUSY: 'Сейчас не удалось подготовить подборку. Попробуй чуть позже.',
  AI_CONTEXT_CHANGED: 'За это время ваша история изменилась. Создай подборку ещё раз.',
  AI_INVALID_RESULT: 'Не удалось собрать подборку. Попробуй ещё раз.',
  AI_PROVIDER_UNAVAILABLE: 'Не удалось создать подборку. Попробуй позже.',
  AI_DAILY_LIMIT: 'Сегодня вы уже получили новые карточки. Продолжим завтра.',
  AI_CONSENT_REQUIRED: 'Сначала разреши создание персональной подборки.',
  AI_SPACE_REQUESTED: 'Сейчас одному из вас нужно побыть в одиночестве. Вернитесь к подборке позже.',
  NETWORK_UNAVAILABLE: 'Для новой подборки нужен интернет. Готовые вопросы остаются доступны.',
};

const explanationTexts = {
  INVALID_REQUEST: 'Разбор пока недоступен. Попробуй позже.',
  AI_CONTEXT_CHANGED: 'Источники изменились. Обнови разбор.',
};

export const syncTexts: Readonly<Partial<Record<SyncPhase, string>>> = {
  blocked: 'Не удалось отправить изменения. Повтори обновление перед созданием подборки.',
  offline: aiTexts.NETWORK_UNAVAILABLE,
};

/** Tells the person why the phone can't send its changes. Empty while it can. */
export const syncError = (phase: SyncPhase): string => syncTexts[phase] ?? '';

const textOf = (texts: Record<string, string>, failure: unknown) =>
  failure instanceof Error && Object.hasOwn(texts, failure.message) ? texts[failure.message] : undefined;

export const selectionError = (failure: unknown): string =>
  textOf(aiTexts, failure) ?? 'Не удалось обновить подборку. Проверь соединение и попробуй ещё раз.';

export const explanationError = (failure: unknown): string =>
  textOf(explanationTexts, failure) ?? 'Не удалось загрузить разбор. Проверь соединение и попробуй ещё раз.';
