import type { StoreAction } from '@/store/actions';

/** By code, why the server or the phone has refused something. The text shows beside the refused record. */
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

/** The text of a notice about a refusal, for a person who no longer has the refused record on the screen. */
export const refusalNotice = (code: string, action?: StoreAction) =>
  `Не удалось отправить ${action?.type === 'SCENARIO_ANSWER' ? 'ответ' : 'одно из изменений'}. ${refusalReason(code)}.`;

/** With these codes it doesn't help to send the same again. */
const final = new Set(['TOO_LARGE', 'LOCAL_MEDIA_MISSING', 'MEDIA_UNAVAILABLE', 'INVALID_MEDIA']);

export const canBeRepeated = (code?: string) => !final.has(code ?? '');
