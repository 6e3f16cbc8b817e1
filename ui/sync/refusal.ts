import type { StoreAction } from '@/store/actions';

/** Why the server, or the device, won't have something; for the place where it stands. */
const reasons: Record<string, string> = {
  TOO_LARGE: 'Слишком большое: сервер это не принимает',
  DIALOGUE_FULL: 'Диалог заполнен: удали что-нибудь старое',
  PAIR_FULL: 'Место в вашей паре закончилось: удали или открепи что-нибудь старое',
  TOO_MANY_UPLOADS: 'За день ушло слишком много файлов, этот уйдёт завтра',
  LOCAL_MEDIA_MISSING: 'Файла больше нет на телефоне',
  MEDIA_UNAVAILABLE: 'Этой записи больше нет',
  STALE_ACTION: 'Это было для прежнего партнёра',
  INVALID_MEDIA: 'Этот файл не удалось прочитать',
};

export const refusalReason = (code?: string) => reasons[code ?? ''] ?? 'Сервер это не принял';

/** For whoever has left that place by then. */
export const refusalNotice = (code: string, action?: StoreAction) =>
  `Не удалось отправить ${action?.type === 'SCENARIO_ANSWER' ? 'ответ' : 'одно из изменений'}. ${refusalReason(code)}.`;

/** Nobody can mend these by sending the same once more. */
const final = new Set(['TOO_LARGE', 'LOCAL_MEDIA_MISSING', 'MEDIA_UNAVAILABLE', 'INVALID_MEDIA']);

export const canBeRepeated = (code?: string) => !final.has(code ?? '');
