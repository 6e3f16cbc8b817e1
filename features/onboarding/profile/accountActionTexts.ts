import { isAnalyticsConfigured } from '@/cloud/analytics/analytics';
import { settings } from '@/platform/build/settings';
import type { AccountAction, AccountActionPlan } from '@/store/functionContract';

export const accountActionWord = (action: AccountAction): string =>
  action === 'leave' ? 'покинуть' : 'удалить';

export const confirmsAccountAction = (action: AccountAction, typed: string): boolean =>
  typed.trim().toLowerCase() === accountActionWord(action);

/**
 * What the person reads before they confirm that they leave the pair or delete their account.
 *
 * @param isMeasured whether this build reports to an analytics service which questions and games people open
 */
export function accountActionConsequences(
  action: AccountAction,
  plan: AccountActionPlan,
  isMeasured = isAnalyticsConfigured(settings.analytics),
): string[] {
  const { hasPartner, pairId, isNew, isHost, staysHere } = plan;
  // What belongs to one person goes with their account, also if a partner is there.
  const deletesShared = plan.deletesShared || (action === 'delete' && isHost === true && !isNew);
  const hasShared = plan.hasShared || (hasPartner && !isNew);
  // While the pair is the host's, each of the two keeps their own.
  const keepsOwn = action === 'leave' && isHost !== undefined && !isNew;
  const lines = [
    deletesShared &&
      hasShared &&
      'Общее пространство удалится: переписка, общие фото, желания, планы, ответы, рубины и серия. Восстановить их нельзя.',
    deletesShared &&
      !hasShared &&
      Boolean(pairId) &&
      'Удалится всё, что у тебя здесь есть: сообщения, фото, заметки, желания, планы и рубины.',
    deletesShared &&
      hasPartner &&
      'Партнёр тоже будет отключён от этой пары. Его аккаунт и личные записи сохранятся.',
    isNew && partingTexts[action],
    keepsOwn && (isHost ? PARTNER_GOES : '') + (staysHere ? STAYING : GOING_HOME),
    Boolean(pairId) &&
      !deletesShared &&
      !isNew &&
      !keepsOwn &&
      'Ты потеряешь доступ к этой паре. Общая история останется у партнёра и не перенесётся в новую пару.',
    action === 'delete'
      ? 'Аккаунт и твои личные данные удалятся без возможности восстановления. Войти в этот аккаунт больше не получится.'
      : 'Твой аккаунт, профиль и личные записи сохранятся. После выхода можно подключить другого партнёра.',
    action === 'delete' &&
      isMeasured &&
      'В статистике останется, какие вопросы и игры открывались под номером этого аккаунта: без имени и без твоих слов.',
  ];
  return lines.filter((line) => typeof line === 'string');
}

const PARTNER_GOES = 'Партнёр выйдет из этой пары и заберёт свои заметки, желания и планы. ';

/** What is left to whoever stays in this pair, and to whoever goes back to the one before. */
const STAYING =
  'Переписка и всё твоё останется у тебя. Если вы встретитесь снова, то продолжите с того же места.';
const GOING_HOME = 'Всё твоё останется у тебя, а переписка вернётся, если вы встретитесь снова.';

/** What a person reads who parts from a partner before either of them has said or done anything. */
const partingTexts = {
  leave: 'Вместе вы здесь ещё ничего не сделали. У каждого останется своё, как до вашей встречи.',
  delete: 'Вместе вы здесь ещё ничего не сделали. У партнёра всё останется, как до вашей встречи.',
};

export const accountActionTexts = {
  leave: {
    title: 'Покинуть пару',
    question: 'Покинуть пару?',
    purpose: 'покинуть пару',
    running: 'Выходим…',
  },
  delete: {
    title: 'Удалить аккаунт',
    question: 'Удалить аккаунт?',
    purpose: 'удалить аккаунт',
    running: 'Удаляем…',
  },
};
