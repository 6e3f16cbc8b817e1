import { voice } from '@/domain/dialogue/dialogueTexts';
import { moodDetail, moodLabel, moodNeedOption, moodRule } from '@/domain/moods/moodRules';
import { type MoodNeed, type MoodRule, moodRules } from '@/domain/moods/moodVocabulary';
import { legacyMoodRules, oldMoodRules } from '@/domain/moods/olderMoods';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { MoodRecord } from '@/domain/records/moods';

/**
 * A new mood appears in the dialogue as a message of the partner who feels so. It is stored as an event, and
 * carries the mood itself; the messages of older versions name it in their text only.
 */

export function moodMessageText(mood: Pick<MoodRecord, 'value' | 'need' | 'care'>): string {
  const { value, need, care } = mood;
  const emoji = moodRule(value)?.emoji ?? '○';
  const sentence = voice.moodSentences.get(value);
  const wish = need || care;
  const wishSentence = wish && voice.moodNeedSentences.get(wish);
  if (sentence && (!wish || wishSentence)) return [emoji, sentence, wishSentence].filter(Boolean).join(' ');
  return voice.moodMessage(emoji, moodLabel(value), moodDetail(mood));
}

export function messageMood(message: ChatMessage): MoodRecord | null {
  if (message.forwardedFrom) return null;
  if (message.moodMessage) return message.moodMessage;
  if (message.systemEvent?.kind !== 'mood') return null;

  const name = /^[^«]*«([^»]*)»/.exec(message.text)?.[1];
  const rule = name === undefined ? undefined : namedRule(name);
  if (!rule) return null;
  const mood: MoodRecord = { value: rule.value, at: message.createdAt ?? 0 };
  const wish = message.text.split('. Сейчас подойдёт: ')[1];
  const need = wish === undefined ? undefined : namedNeed(rule, wish);
  if (need) return { ...mood, need: need.id };
  if (wish === 'Нужна поддержка') return { ...mood, care: 'support' };
  if (wish === 'Нужно пространство') return { ...mood, care: 'space' };
  return mood;
}

/** The mood with this name. Some moods were renamed, and older messages have the old names, so these count as well. */
function namedRule(name: string): MoodRule | undefined {
  const named = ({ value, label }: MoodRule) => value === name || label === name;
  const older = [...oldMoodRules, ...legacyMoodRules].find(named);
  return moodRules.find((rule) => named(rule) || rule.value === older?.value) ?? moodRule(older?.value);
}

function namedNeed({ value, needs }: MoodRule, title: string): MoodNeed | undefined {
  return [
    ...needs,
    ...(oldMoodRules.find((rule) => rule.value === value)?.needs ?? []),
    moodNeedOption(value, 'quiet'),
    moodNeedOption(value, 'home'),
  ].find((need) => need && (need.title === title || need.previousTitles?.includes(title)));
}

/** A mood message as the dialogue shows it. Any other message comes back as it is. */
export function projectMoodMessage(message: ChatMessage): ChatMessage {
  const mood = messageMood(message);
  const from = message.actor ?? message.from;
  if (!mood || from === 'system') return message;
  const { eventKind: _kind, targetId: _target, ...shown } = message;
  if (message.moodMessage) return { ...shown, from };
  const text = olderMoodText(mood);
  return { ...shown, from, text, notificationText: text };
}

/** The text for a mood message of an older version, with the names that the moods had in that version. */
function olderMoodText(mood: MoodRecord): string {
  const rule = oldMoodRules.find(({ value }) => value === mood.value);
  if (!rule) return moodMessageText(mood);
  const need = rule.needs.find(({ id }) => id === mood.need);
  return voice.moodMessage(rule.emoji, rule.label, need?.title ?? moodDetail(mood));
}
