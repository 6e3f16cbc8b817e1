import type { Person } from '@/domain/base/common';
import { isRecord } from '@/domain/base/shapes';
import { confirmedAnswer } from '@/domain/catalogue/agreement';
import type { MaterialCard } from '@/domain/catalogue/types';
import { displayPersonName } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { ideaReactionsLabel, parseIdeas, validIdeaReactions } from './ideas';

/**
 * Every answer to a card is one text. This module says which texts a card accepts, and what people get to
 * see of them.
 */

/** A photo or a recording. It is stored as a text: `mediaMark`, and JSON behind it. */
export type MediaAnswer = {
  kind: 'photo' | 'voice';
  uri: string;
  mimeType: string;
  caption?: string;
  seconds?: number;
};

type Names = Pick<PairState, 'selfName' | 'partnerName'>;

export const personOptions: Person[] = ['me', 'partner'];

/** Stored in place of an answer when a person skips a step. It counts as no answer wherever answers are read. */
export const skippedAnswer = 'Вопрос пропущен.';

export const isRealAnswer = (answer?: string): boolean => Boolean(answer?.trim()) && answer !== skippedAnswer;

export const doneAnswer = 'Сделано';
export const withoutPhotoAnswer = 'Без фото';
export const mediaMark = 'activity-media:';
export const longestAnswer = 3000;
const longestCaption = 1000;

/** A card as a session keeps it: later changes to the catalogue or to the names don't reach it. */
export function snapshotCard(card: MaterialCard, names: Names): MaterialCard {
  const copy: MaterialCard = { id: card.id, prompt: card.prompt };
  if (card.photoCaption) copy.photoCaption = true;
  if (card.textAlternative) copy.textAlternative = true;
  if (card.drawing) copy.drawing = true;
  if (card.answerSuggestions) copy.answerSuggestions = [...card.answerSuggestions];
  if (card.actionLabel) copy.actionLabel = card.actionLabel;
  if (card.ideaSourceId) copy.ideaSourceId = card.ideaSourceId;
  if (card.reactionSourceId) copy.reactionSourceId = card.reactionSourceId;
  if (card.optionalMedia) copy.optionalMedia = true;
  if (card.agreement) copy.agreement = true;
  if (card.answerFormat) copy.answerFormat = card.answerFormat;
  if (card.answerFormat === 'person') {
    copy.options = [...personOptions];
    copy.personLabels = { me: names.selfName, partner: names.partnerName };
  } else if (card.options) {
    copy.options = [...card.options];
  }
  return copy;
}

/** What an answer looks like in a message or on a card. */
export function answerLabel(card: MaterialCard, answer: string, names?: Names): string;
export function answerLabel(card: MaterialCard, answer?: string | null, names?: Names): string | undefined;
export function answerLabel(card: MaterialCard, answer?: string | null, names?: Names): string | undefined {
  if (!answer) return answer ?? undefined;
  if (card.answerFormat === 'idea-reactions') return ideaReactionsLabel(answer) || 'Реакции на идеи';
  if (card.answerFormat === 'action' && answer === doneAnswer) return card.actionLabel || doneAnswer;
  if (card.answerFormat === 'person') {
    // "me" is a fixed member of the pair, the same on both phones, and `selfName` is the name of that member.
    if (answer === 'me') {
      return displayPersonName(card.personLabels?.me, displayPersonName(names?.selfName, 'Я'));
    }
    if (answer === 'partner') {
      return displayPersonName(card.personLabels?.partner, displayPersonName(names?.partnerName));
    }
  }
  const media = mediaAnswer(answer);
  if (!media) return answer;
  return media.kind === 'photo' ? 'Фотоответ' : 'Голосовой ответ';
}

export const encodeMediaAnswer = (answer: MediaAnswer): string => mediaMark + JSON.stringify(answer);

export function mediaAnswer(value: unknown): MediaAnswer | undefined {
  if (typeof value !== 'string' || !value.startsWith(mediaMark)) return undefined;
  let record: unknown;
  try {
    record = JSON.parse(value.slice(mediaMark.length));
  } catch {
    return undefined;
  }
  return isMediaAnswer(record) ? record : undefined;
}

function isMediaAnswer(value: unknown): value is MediaAnswer {
  if (!isRecord(value)) return false;
  const { kind, uri, mimeType, caption } = value;
  if (kind !== 'photo' && kind !== 'voice') return false;
  if (typeof uri !== 'string' || !/^(?:brenta-file:|file:\/\/)/.test(uri)) return false;
  if (typeof mimeType !== 'string' || !mimeType.startsWith(kind === 'photo' ? 'image/' : 'audio/'))
    return false;
  if (!('caption' in value)) return true;
  return kind === 'photo' && typeof caption === 'string' && caption.length <= longestCaption;
}

export const asksForMedia = ({ answerFormat }: MaterialCard): boolean =>
  answerFormat === 'photo' || answerFormat === 'voice' || answerFormat === 'photo-or-voice';

/** Whether somebody has thought of these words themselves. All other answers are chosen or recorded. */
export function isInOwnWords(card: MaterialCard, answer: string): boolean {
  const { answerFormat, options, optionalMedia } = card;
  if (options?.length || answerFormat === 'action' || answerFormat === 'idea-reactions') return false;
  return !mediaAnswer(answer) && !(optionalMedia && answer === withoutPhotoAnswer);
}

/** Whether a card accepts an answer. Reactions to ideas need `session`, since they have to match the ideas in it. */
export function validActivityAnswer(
  card: MaterialCard,
  answer: string,
  session?: Pick<ScenarioSession, 'cards' | 'index' | 'answers'>,
): boolean {
  if (!answer.trim() || answer.length > longestAnswer) return false;

  const { answerFormat, options } = card;
  if (answerFormat === 'action') return answer === doneAnswer;
  if (answerFormat === 'ideas') return parseIdeas(answer) !== undefined;
  if (answerFormat === 'idea-reactions') {
    return session !== undefined && validIdeaReactions(session, card, answer);
  }
  if (card.optionalMedia && answer === withoutPhotoAnswer) return true;
  if (options) return options.includes(answer);

  const isText = !answer.startsWith(mediaMark);
  if (!asksForMedia(card) || (card.textAlternative && isText)) return isText;

  const media = mediaAnswer(answer);
  if (!media || (answerFormat !== 'photo-or-voice' && media.kind !== answerFormat)) return false;
  return !card.photoCaption || media.kind !== 'photo' || Boolean(media.caption?.trim());
}

/** Whether both partners have confirmed the agreement, a text that one of them has proposed. */
export function scenarioAgreement(
  session: Pick<ScenarioSession, 'cards' | 'answers' | 'agreementProposal'>,
): boolean {
  const agreements = session.cards.filter((card) => card.agreement);
  return (
    Boolean(session.agreementProposal?.text) &&
    agreements.length > 0 &&
    agreements.every(({ id }) => {
      const answers = session.answers[id];
      return answers?.me === confirmedAnswer && answers.partner === confirmedAnswer;
    })
  );
}
