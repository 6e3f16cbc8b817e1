/*
 * Describes the records that a phone may send, so that a value from outside is checked field by
 * field before anything else uses it. Small shapes are combined into larger ones: runs make up
 * note lines, lines make up notes, and `entry` supplies the fields that notes, wishes, memories
 * and calendar entries share. Drawings and link previews use the same shapes as messages do.
 * Fields without `optional` have to be there. Besides types, the shapes limit how many lines,
 * photos and names one action brings, since later work grows with them.
 */
import type { Person } from '@/domain/base/common';
import type { Edit } from '@/domain/base/edits';
import type { MaterialCard } from '@/domain/catalogue/types';
import type { AiPreferences } from '@/domain/records/ai';
import type { PlannedActivity, SharedEvent } from '@/domain/records/calendar';
import type { CustomGame } from '@/domain/records/games';
import type { Memory, MomentSource } from '@/domain/records/moments';
import type {
  Note,
  NoteBase,
  NoteBaseLine,
  NoteBlock,
  NoteCheck,
  NoteChecklistItem,
  NoteNode,
  NoteRun,
} from '@/domain/records/notes';
import type { AgreementProposal, ScenarioSession } from '@/domain/records/sessions';
import type { Wish, WishImageCrop } from '@/domain/records/wishes';
import type { MomentPhoto } from '@/domain/space/moments';
import { drawing, linkPreview } from './messageShape';
import {
  atMost,
  byKey,
  drawable,
  flag,
  key,
  listOf,
  longText,
  number,
  oneOf,
  optional,
  picture,
  record,
  type Shape,
  text,
  time,
  title,
  uploaded,
} from './shapes';

/** The shapes of records, such as notes and wishes, that a phone sends with its actions. */

export const person = oneOf('me', 'partner');
/**
 * This is for the activity of a calendar entry. The field `activityKind` of a session has a
 * different list of its own, `question` and `task`.
 */
export const activityKind = oneOf('game', 'date', 'checkin');

// --- Notes, wishes, moments and calendar entries

const entry = {
  id: key,
  title,
  visibility: optional(oneOf('shared', 'private')),
  owner: optional(person),
  createdAt: optional(time),
  updatedAt: optional(time),
};

/**
 * The same limit holds for the lines of a document, blocks, checklist items, checks, the lines of
 * a base and the runs within one line.
 */
const MOST_LINES = 10_000;

/**
 * The text of a note that isn't in its `document`, but in the older fields `text` and `blocks`. Each line becomes a
 * `NoteNode`, so a megabyte of empty lines would take seconds.
 */
const linesOfText: Shape<string> = (value) => {
  // The text is split only to count its lines and is returned whole. An empty text counts as one
  // line, and three line breaks make four.
  const written = longText(value);
  atMost(50_000, written.split('\n'));
  return written;
};

/**
 * Spread into both nodes and blocks. Everything is optional because one record serves for
 * pictures, links and plain text; the shape doesn't check that the fields given suit the `type`.
 */
const pictureOrLink = {
  caption: optional(text),
  uri: optional(uploaded),
  imageKey: optional(key),
  url: optional(text),
  title: optional(title),
  description: optional(text),
  imageUri: optional(picture),
  preview: optional(oneOf('ready', 'unavailable')),
};

const run = record<NoteRun>({
  text: longText,
  bold: optional(flag),
  italic: optional(flag),
  underline: optional(flag),
});

/**
 * Checks each run by itself. Lines use `runs` below instead, which also looks at them joined
 * together.
 */
const anyRuns = listOf(run, MOST_LINES);

/** Checks all runs as one text: a pile of accents or an endless word may be spread over many of them. */
const runs: Shape<NoteRun[]> = (value) => {
  const read = anyRuns(value);
  const whole = read.map(({ text: part }) => part).join('');
  // If nothing had to be cut, the runs keep their formatting: a bold "Хл" followed by a plain "еб"
  // is checked as "Хлеб" and comes back as two runs. Once something is cut, the borders between
  // runs no longer fit the text, so it becomes one run without bold, italic or underline.
  const cut = drawable(whole);
  return cut === whole ? read : [{ text: cut }];
};

/**
 * Shared by the lines of a note and those of its base, so that a line of any type can also occur
 * in the base.
 */
const nodeType = oneOf('paragraph', 'heading', 'check', 'image', 'link');

const node = record<NoteNode>({
  id: key,
  type: nodeType,
  runs: optional(runs),
  done: optional(flag),
  ...pictureOrLink,
});

/**
 * The older form of note content. Its text is a plain string instead of runs, so it goes through
 * `linesOfText` to limit the lines made from it.
 */
const block = record<NoteBlock>({
  id: key,
  type: oneOf('text', 'checklist', 'image', 'link'),
  text: optional(linesOfText),
  items: optional(listOf(record<NoteChecklistItem>({ id: key, text, done: flag }), MOST_LINES)),
  ...pictureOrLink,
});

export const noteCheck = record<NoteCheck>({ text, done: flag });

/**
 * One time for each person, and either may be missing, for instance when only one of them has
 * written.
 */
const writtenAt = record<NonNullable<Note['writtenAt']>>({ me: optional(time), partner: optional(time) });

/**
 * `text` is required even if the note has a `document`, while `document`, `blocks` and `checks`
 * may each be missing. Notes in the older and the newer form therefore pass through the same
 * shape.
 */
export const note = record<Note>({
  ...entry,
  color: key,
  document: optional(listOf(node, MOST_LINES)),
  blocks: optional(listOf(block, MOST_LINES)),
  text: linesOfText,
  checks: optional(listOf(noteCheck, MOST_LINES)),
  kind: optional(oneOf('note', 'list')),
  collection: optional(key),
  sharedOnce: optional(flag),
  leftOver: optional(flag),
  writtenAt: optional(writtenAt),
});

/**
 * Of each line, the base holds the id, type, runs, mark and caption, but no addresses of pictures
 * or links. Its runs are cut by the same rule as those of a note, so equal lines stay equal after
 * the check.
 */
export const noteBase = record<NoteBase>({
  title,
  writtenAt: optional(writtenAt),
  visibility: optional(oneOf('shared', 'private')),
  lines: listOf(
    record<NoteBaseLine>({
      id: key,
      type: nodeType,
      runs: optional(runs),
      done: optional(flag),
      caption: optional(text),
    }),
    MOST_LINES,
  ),
});

const names = listOf(key, 100);
/** What a save has changed of a record. Each field counts once, however often the phone names it. */
export const edit = record<Edit>({
  // The limit of 100 applies before repeated names are dropped, so repetitions use it up too. The
  // order of first mention stays: title, text, title becomes title, text.
  fields: (value) => [...new Set(names(value))],
  words: byKey(text, 100),
  isNew: optional(oneOf(true)),
});

/**
 * A crop is optional as a whole, but once it is given, all four of its numbers are needed.
 */
export const wish = record<Wish>({
  ...entry,
  subtitle: text,
  description: optional(text),
  category: title,
  imageKey: optional(key),
  imageUri: optional(picture),
  imageCrop: optional(record<WishImageCrop>({ scale: number, x: number, y: number, aspectRatio: number })),
  link: optional(text),
  linkPreview: optional(linkPreview),
  done: flag,
  author: optional(person),
  sharedOnce: optional(flag),
  firstSharedAt: optional(time),
  firstSharedDay: optional(key),
});

/**
 * `imageKey` is required even when the memory has an uploaded photo in `uri` or a `drawing`.
 */
export const memory = record<Memory>({
  ...entry,
  date: key,
  isoDate: optional(key),
  sourceMessageId: optional(key),
  captured: optional(flag),
  imageKey: key,
  uri: optional(uploaded),
  drawing: optional(drawing),
});

/**
 * How many photos an action may bring. Each is looked for among all memories, and the requests of other pairs wait
 * meanwhile. A screen sends 40 at most.
 */
export const MOST_PHOTOS = 50;

export const photos = listOf(record<MomentPhoto>({ id: key, uri: uploaded }), MOST_PHOTOS);

export const momentSource = record<MomentSource>({
  kind: oneOf('own', 'date', 'wish', 'game', 'question'),
  id: key,
  cardId: optional(key),
  round: optional(number),
});

/**
 * The field `time` is a short text checked by `key`; the imported shape `time` checks
 * `reminderFrom`. For `toPartner` only `true` is accepted, so a phone leaves the field out instead
 * of sending `false`.
 */
export const event = record<SharedEvent>({
  ...entry,
  date: key,
  isoDate: key,
  monthDay: optional(key),
  time: optional(key),
  recurrence: optional(oneOf('none', 'daily', 'weekly', 'monthly', 'yearly')),
  kind: optional(oneOf('plan', 'occasion')),
  profileKey: optional(oneOf('anniversary', 'birthday:me', 'birthday:partner')),
  toPartner: optional(oneOf(true)),
  activity: optional(
    record<PlannedActivity>({
      kind: activityKind,
      id: key,
      title: optional(title),
      checkinSessionId: optional(key),
    }),
  ),
  note: optional(text),
  reminder: optional(flag),
  reminderFrom: optional(time),
});

// --- Questions and activities with their answers, the pair's own games, and AI preferences

const questionCategory = oneOf('habits', 'us', 'care', 'plans', 'values', 'humor', 'flirt', 'sex');

/**
 * `personLabels` may be missing, but if it is there it needs a text for both persons.
 */
const card = record<MaterialCard>({
  id: key,
  prompt: text,
  answerFormat: optional(
    oneOf('action', 'photo', 'voice', 'photo-or-voice', 'person', 'ideas', 'idea-reactions'),
  ),
  actionLabel: optional(text),
  options: optional(listOf(text)),
  answerSuggestions: optional(listOf(text)),
  optionalMedia: optional(flag),
  agreement: optional(flag),
  photoCaption: optional(flag),
  textAlternative: optional(flag),
  drawing: optional(flag),
  ideaSourceId: optional(key),
  reactionSourceId: optional(key),
  personLabels: optional(record<Record<Person, string>>({ me: text, partner: text })),
});

/**
 * Maps a key to the times of both persons. Either may be missing, since one can answer before the
 * other.
 */
const times = byKey(record<Partial<Record<Person, number>>>({ me: optional(time), partner: optional(time) }));

/**
 * Answers may be there for just one person, whereas `awardedPoints`, once given, needs a number
 * for both.
 */
export const session = record<ScenarioSession>({
  id: key,
  gameId: key,
  title,
  createdAt: time,
  cards: listOf(card),
  index: number,
  answers: byKey(record<Partial<Record<Person, string>>>({ me: optional(text), partner: optional(text) })),
  answeredAt: optional(times),
  changedAt: optional(times),
  activityKind: optional(oneOf('question', 'task')),
  interaction: optional(oneOf('one-way')),
  organizer: optional(person),
  invitedBy: optional(person),
  taskDay: optional(key),
  taskId: optional(key),
  rewardGameId: optional(key),
  catalogueId: optional(key),
  sourceQuestionId: optional(key),
  questionCategory: optional(questionCategory),
  revealAt: optional(time),
  skippedSteps: optional(byKey(listOf(person))),
  agreementProposal: optional(record<AgreementProposal>({ text, revision: number, by: person })),
  endedAt: optional(time),
  cancelledAt: optional(time),
  agreementDeclinedAt: optional(time),
  awardedPoints: optional(record<Record<Person, number>>({ me: number, partner: number })),
  answerPreload: optional(record<{ person: Person }>({ person })),
});

export const customGame = record<CustomGame>({
  id: key,
  title,
  description: optional(text),
  author: text,
  owner: optional(person),
  kind: optional(oneOf('questions', 'choices', 'person', 'challenges')),
  catalogKind: optional(oneOf('question', 'scenario')),
  questions: listOf(text),
  tier: optional(oneOf('classic', 'spicy', 'extreme')),
  questionCategory: optional(questionCategory),
});

/**
 * All four sources must be stated. A phone can't leave one out and have the server assume a choice
 * for it.
 */
export const aiPreferences = record<AiPreferences>({
  enabled: flag,
  consentVersion: number,
  ownerId: optional(key),
  sources: record<AiPreferences['sources']>({ chat: flag, moments: flag, notes: flag, wishes: flag }),
});
