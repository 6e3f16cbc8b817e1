/*
 * Holds the dates that are worked out in full, as plain data grouped by the id of their
 * collection. A date carries its own article texts and exactly three steps, and a step says how it
 * is to be answered. Optional flags and the extra card change how a single date runs, so most
 * dates leave them out. The only import is of types, so loading the module runs nothing but the
 * building of one object. The collection ids are the ones that dateCollections.ts declares and
 * dateIdeas.ts uses for its shorter dates.
 */
import type { CardAnswerFormat, PhotoKey, SelectionProfile } from '../types';

/** A date with an article of its own and a step for each answer. */
export type ArticleDate = {
  /**
   * Unique over all the collections here, which the compiler does not check. The number in the
   * middle is not the collection: activity-24-5 stands under collection-23 and activity-24-3 under
   * collection-21. Take the collection from the key of the record, never from the id, and keep the
   * id when a date moves to another collection.
   */
  id: string;
  /**
   * Required, like the other texts of the date: an entry without it does not compile, though an
   * empty string does.
   */
  title: string;
  /**
   * A plain number of minutes for the whole date, not for one step. The values here run from 25
   * (activity-21-3) to 90 (activity-23-5), and the type sets no limits of its own.
   */
  minutes: number;
  /**
   * A key, not a path or an address, so a mistyped one fails to compile. Dates may share a cover:
   * activity-21-2 and activity-21-4 both use cabin, so a cover does not identify a date.
   */
  cover: PhotoKey;
  /** The first step shows the cover once more. */
  illustrated?: boolean;
  /** One partner prepares something that the other must not see yet. */
  surprise?: boolean;
  /** The first answers open at a time chosen at the start. */
  delayedReveal?: boolean;
  /** A last card behind the steps: a photo that may be left out, or a wording that both confirm. */
  extra?: { kind: 'photo' | 'confirm'; prompt: string };
  /**
   * Partial, so a date states just the fields it wants to set, and a date may have no profile at
   * all. A field left out is undefined, which is distinct from a written false: activity-21-3 sets
   * preparation to false, while activity-21-2 does not mention it. That preparation is a flag,
   * unlike the list of the same name further down in the date.
   */
  selectionProfile?: Partial<SelectionProfile>;
  /**
   * Required here, whereas LongerIdea in dateIdeas.ts may go without one. Code that handles both
   * kinds of date has to allow for its absence there.
   */
  preview: string;
  /**
   * Belongs to the date as a whole. What concerns one step goes into that step's explanation.
   */
  intro: string;
  /**
   * One string for each thing to prepare, in order. The length is free, from none to three at
   * present. A date with nothing to prepare has an empty list, as activity-22-3 does, and not a
   * missing field, so a reader can loop over it without a check but should expect no items.
   */
  preparation: string[];
  /**
   * A tuple, so a date with two or four steps does not compile. Steps have no id of their own and
   * are told apart by position alone, so swapping two of them changes which step is which. A
   * further card goes into extra and not here: activity-21-1 has three steps and then a photo
   * card, four cards in all.
   */
  steps: [ArticleDateStep, ArticleDateStep, ArticleDateStep];
};

/**
 * One of the three steps of a date. The type of answer is cut out of CardAnswerFormat with
 * Extract, so it follows that union: if photo were dropped there, it would vanish here too, and
 * the steps that say photo would stop compiling. An answer in words is expressed by leaving the
 * field out, so test for undefined and not for a value such as text.
 */
export type ArticleDateStep = {
  /**
   * Names the step within its date. It need not be unique, since nothing in this module looks a
   * step up by it.
   */
  title: string;
  /**
   * Required even where the step also has a card text, as in the first step of activity-24-1. The
   * card text stands beside the action in the data and does not replace the field.
   */
  action: string;
  /**
   * Kept apart from the action, so that what to do and the words about it can be shown separately.
   */
  explanation: string;
  /** Absent: the step is answered in words. */
  answer?: Extract<CardAnswerFormat, 'photo' | 'voice' | 'photo-or-voice'>;
  /** The card's own text, where the two partners are told different things. */
  card?: string;
};

/**
 * The key is any string, so neither a mistyped collection nor a missing one is caught by the
 * compiler. A collection without such dates has no key at all: tabu is declared in
 * dateCollections.ts, but looking it up here gives undefined, although the type promises an array.
 * Within a collection the array keeps the order written here. To add a date, give it an unused id
 * and put it under the collection it is to appear in.
 */
export const articleDates: Record<string, ArticleDate[]> = {
  'collection-21': [
    {
      id: 'activity-21-1',
      title: '',
      minutes: 40,
      cover: 'dinner',
      illustrated: true,
      extra: { kind: 'photo', prompt: '' },
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
    {
      id: 'activity-21-2',
      title: '',
      minutes: 30,
      cover: 'cabin',
      illustrated: true,
      selectionProfile: { energy: 1, gentle: true, home: true, intents: ['novelty', 'rest', 'presence'] },
      preview: '',
      intro: '',
      preparation: ['', '', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
    {
      id: 'activity-21-3',
      title: '',
      minutes: 25,
      cover: 'book',
      selectionProfile: {
        energy: 1,
        gentle: true,
        home: true,
        preparation: false,
        intents: ['novelty', 'presence', 'rest'],
      },
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'voice' },
      ],
    },
    {
      id: 'activity-21-4',
      title: '',
      minutes: 30,
      cover: 'cabin',
      selectionProfile: {
        energy: 1,
        home: true,
        preparation: false,
        intents: ['humor', 'distraction', 'novelty'],
      },
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'voice' },
        { title: '', action: '', explanation: '' },
      ],
    },
    {
      id: 'activity-21-5',
      title: '',
      minutes: 45,
      cover: 'cabin',
      extra: { kind: 'confirm', prompt: '' },
      selectionProfile: {
        energy: 1,
        gentle: true,
        home: true,
        intents: ['novelty', 'presence', 'touch', 'kisses'],
      },
      preview: '',
      intro: '',
      preparation: [''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
    {
      id: 'activity-24-3',
      title: '',
      minutes: 40,
      cover: 'dinner',
      illustrated: true,
      surprise: true,
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'photo' },
      ],
    },
    {
      id: 'activity-24-4',
      title: '',
      minutes: 60,
      cover: 'cabin',
      extra: { kind: 'confirm', prompt: '' },
      preview: '',
      intro: '',
      preparation: [''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
  ],
  'collection-23': [
    {
      id: 'activity-24-5',
      title: '',
      minutes: 30,
      cover: 'cabin',
      surprise: true,
      delayedReveal: true,
      selectionProfile: {
        energy: 1,
        gentle: true,
        home: true,
        preparation: true,
        intents: ['surprise', 'novelty', 'words'],
      },
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '', answer: 'photo-or-voice' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
    {
      id: 'activity-23-2',
      title: '',
      minutes: 40,
      cover: 'camera',
      illustrated: true,
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'photo' },
      ],
    },
    {
      id: 'activity-23-3',
      title: '',
      minutes: 45,
      cover: 'city',
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'photo' },
      ],
    },
    {
      id: 'activity-24-1',
      title: '',
      minutes: 45,
      cover: 'city',
      surprise: true,
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '', card: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'photo' },
      ],
    },
    {
      id: 'activity-24-2',
      title: '',
      minutes: 60,
      cover: 'city',
      surprise: true,
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '', card: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
    {
      id: 'activity-22-1',
      title: '',
      minutes: 45,
      cover: 'restaurant',
      illustrated: true,
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
    {
      id: 'activity-22-2',
      title: '',
      minutes: 30,
      cover: 'city',
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'voice' },
      ],
    },
    {
      id: 'activity-22-3',
      title: '',
      minutes: 40,
      cover: 'restaurant',
      preview: '',
      intro: '',
      preparation: [],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
    {
      id: 'activity-22-4',
      title: '',
      minutes: 45,
      cover: 'city',
      preview: '',
      intro: '',
      preparation: [],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'voice' },
      ],
    },
    {
      id: 'activity-22-5',
      title: '',
      minutes: 40,
      cover: 'restaurant',
      extra: { kind: 'photo', prompt: '' },
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
      ],
    },
  ],
  'dates-travel': [
    {
      id: 'activity-23-5',
      title: '',
      minutes: 90,
      cover: 'nature',
      illustrated: true,
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'voice' },
      ],
    },
  ],
  'dates-new': [
    {
      id: 'activity-23-4',
      title: '',
      minutes: 60,
      cover: 'city',
      illustrated: true,
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'photo' },
      ],
    },
  ],
  'dates-nature': [
    {
      id: 'activity-23-1',
      title: '',
      minutes: 30,
      cover: 'nature',
      illustrated: true,
      preview: '',
      intro: '',
      preparation: ['', ''],
      steps: [
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '' },
        { title: '', action: '', explanation: '', answer: 'photo' },
      ],
    },
  ],
};
