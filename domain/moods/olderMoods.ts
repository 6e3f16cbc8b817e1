import type { SelectionIntent } from '@/domain/catalogue/types';
import type { MoodValue } from '@/domain/records/moods';
import type { MoodNeed, MoodRule } from './moodVocabulary';

// Moods and needs that can no longer be chosen. What earlier versions stored is still read with them.

/** By the title of an older need: the text that the partner may send in answer. */
const replies = new Map([
  ['Хочу побыть в одиночестве', 'Дам тебе время для себя. Напиши, когда захочешь.'],
  ['Хочу побыть вместе', 'Я рядом. Можно ничего не делать и просто побыть вдвоём.'],
  ['Мне нужна твоя помощь', 'Помогу. С чего лучше начать?'],
  ['Напиши что-нибудь тёплое', 'Я очень тебя люблю. Сейчас напишу почему.'],
  ['Обними меня', 'Иду обнимать. Держись крепче.'],
  ['Поцелуй меня', 'Лови поцелуй. Остальные при встрече.'],
  ['Скажи что-нибудь тёплое', 'Мне с тобой хорошо. Хочу говорить тебе об этом чаще.'],
  ['Подразни меня', 'Есть одна мысль о тебе. Но расскажу не сразу.'],
  ['Прикоснись ко мне', 'Хочу быть ближе. Где тебе сейчас будет приятно?'],
  ['Давай поговорим о фантазиях', 'Давай. Расскажи, о чём тебе сейчас думается?'],
  ['Выслушай меня', 'Я слушаю. Рассказывай с любого места.'],
  ['Будь рядом', 'Я рядом и никуда не тороплюсь.'],
  ['Порадуй меня', 'Хочу тебя порадовать. Жди чего-нибудь приятного.'],
  ['Дай мне остыть', 'Хорошо, не тороплю. Поговорим, когда тебе станет легче.'],
  ['Выслушай без советов', 'Слушаю и ничего не советую. Выкладывай всё как есть.'],
  ['Помоги разобраться', 'Давай разберёмся вместе. Что сейчас мешает больше всего?'],
  ['Давай сменим обстановку', 'Давай выйдем ненадолго. Куда тебе хочется?'],
  ['Давай куда-нибудь выберемся', 'Давай. Куда тебе давно хотелось?'],
  ['Удиви меня', 'Есть идея. Больше пока ничего не скажу.'],
  ['Давай подурачимся', 'Давай. Серьёзные лица оставляем за дверью.'],
  ['Побудь со мной молча', 'Я рядом. Слова сейчас не нужны.'],
  ['Раздели мой кайф', 'Радуюсь вместе с тобой. Расскажи, что случилось?'],
  ['Погнали куда-нибудь', 'Погнали. Куда сначала?'],
  ['Давай что-то новое', 'Давай попробуем то, чего у нас ещё не было.'],
  ['Хочу полежать вместе', 'Ложусь рядом. Дела подождут.'],
  ['Помоги с делами', 'Помогу. Что взять на себя?'],
  ['Сделай мне массаж', 'С удовольствием. Спина, плечи или ноги?'],
  ['Давай попробуем новое', 'Давай. Что тебе сейчас интереснее всего?'],
  ['Побудь рядом', 'Я рядом столько, сколько тебе нужно.'],
  ['Отвлеки меня', 'Сейчас отвлеку. Что тебя обычно смешит?'],
  ['Давай созвонимся', 'Давай. Когда тебе удобно?'],
  ['Напиши мне', 'Пишу. Я тоже по тебе скучаю.'],
  ['Пришли мне голосовое', 'Сейчас запишу. Послушай, когда будет минутка.'],
  ['Давай увидимся', 'Давай. Когда у тебя получится?'],
]);

function need(
  id: string,
  title: string,
  icon: string,
  intents: SelectionIntent[],
  more?: Omit<MoodNeed, 'id' | 'title' | 'icon' | 'intents' | 'reply'>,
): MoodNeed {
  return { id, title, icon, intents, reply: replies.get(title) ?? '', ...more };
}

/** The moods of the version before the current table, `moodRules`. */
export const legacyMoodRules: readonly MoodRule[] = [
  {
    value: 'На нуле',
    label: 'Я на нуле',
    emoji: '🪫',
    maxEnergy: 1,
    homeOnly: true,
    gentle: false,
    prefer: ['rest', 'presence', 'help', 'words'],
    needs: [
      need('space', 'Хочу побыть в одиночестве', 'moon', [], {
        mode: 'space',
        responseKind: 'space',
        previousTitles: ['Побыть одному'],
      }),
      need('rest', 'Хочу побыть вместе', 'users', ['rest', 'presence'], {
        responseKind: 'presence',
        previousTitles: ['Хочу полежать вместе', 'Полежать вместе'],
      }),
      need('help', 'Мне нужна твоя помощь', 'help-circle', ['help'], {
        responseKind: 'help',
        previousTitles: ['Помоги с делами'],
      }),
      need('words', 'Напиши что-нибудь тёплое', 'message-circle', ['words'], { responseKind: 'words' }),
    ],
  },
  {
    value: 'Хочу нежности',
    label: 'Хочу обниматься',
    emoji: '🤗',
    maxEnergy: 2,
    homeOnly: false,
    gentle: true,
    prefer: ['hugs', 'kisses', 'massage', 'words', 'presence', 'touch'],
    needs: [
      need('hugs', 'Обними меня', 'heart', ['hugs'], { responseKind: 'hugs', previousTitles: ['Обнимашки'] }),
      need('kisses', 'Поцелуй меня', 'heart', ['kisses'], {
        responseKind: 'kisses',
        previousTitles: ['Поцелуи'],
      }),
      need('words', 'Скажи что-нибудь тёплое', 'message-circle', ['words'], {
        responseKind: 'words',
        previousTitles: ['Тёплые слова'],
      }),
    ],
  },
  {
    value: 'Хочу секса',
    label: 'Хочу пошалить',
    emoji: '😏',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: ['flirt', 'touch', 'fantasies', 'novelty'],
    needs: [
      need('flirt', 'Подразни меня', 'zap', ['flirt'], { responseKind: 'flirt' }),
      need('touch', 'Прикоснись ко мне', 'heart', ['touch'], {
        responseKind: 'touch',
        previousTitles: ['Прикосновения'],
      }),
      need('fantasies', 'Давай поговорим о фантазиях', 'message-circle', ['fantasies'], {
        responseKind: 'fantasies',
        previousTitles: ['Поговорить о фантазиях'],
      }),
    ],
  },
  {
    value: 'Грустно',
    label: 'Мне грустно',
    emoji: '😔',
    maxEnergy: 1,
    homeOnly: true,
    gentle: true,
    prefer: ['listening', 'presence', 'words'],
    needs: [
      need('listen', 'Выслушай меня', 'message-circle', ['listening'], { responseKind: 'listening' }),
      need('presence', 'Будь рядом', 'users', ['presence', 'rest'], {
        responseKind: 'presence',
        previousTitles: ['Побудь рядом'],
      }),
      need('distract', 'Порадуй меня', 'gift', ['distraction', 'humor'], {
        maxEnergy: 2,
        homeOnly: false,
        gentle: false,
        responseKind: 'joy',
        previousTitles: ['Отвлеки меня'],
      }),
      need('space', 'Хочу побыть в одиночестве', 'moon', [], {
        mode: 'space',
        responseKind: 'space',
        previousTitles: ['Хочу побыть один'],
      }),
    ],
  },
  {
    value: 'Всё бесит',
    label: 'Всё бесит',
    emoji: '😤',
    maxEnergy: 1,
    homeOnly: true,
    gentle: true,
    prefer: ['listening', 'presence'],
    needs: [
      need('space', 'Дай мне остыть', 'moon', [], {
        mode: 'space',
        responseKind: 'space',
        previousTitles: ['Дай остыть'],
      }),
      need('listen', 'Выслушай без советов', 'message-circle', ['listening'], {
        responseKind: 'listening-no-advice',
      }),
      need('solve', 'Помоги разобраться', 'compass', ['problem-solving', 'help'], {
        maxEnergy: 2,
        responseKind: 'solve',
      }),
      need('out', 'Давай сменим обстановку', 'map-pin', ['outdoors', 'distraction'], {
        maxEnergy: 2,
        homeOnly: false,
        gentle: false,
        responseKind: 'short-outing',
      }),
    ],
  },
  {
    value: 'Хочу приключений',
    label: 'Хочу эмоций',
    emoji: '🤩',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: ['novelty', 'humor', 'outdoors', 'surprise'],
    needs: [
      need('out', 'Давай куда-нибудь выберемся', 'compass', ['outdoors'], {
        responseKind: 'outing',
        previousTitles: ['Куда-нибудь выбраться'],
      }),
      need('surprise', 'Удиви меня', 'gift', ['surprise', 'novelty'], { responseKind: 'surprise' }),
      need('play', 'Давай подурачимся', 'smile', ['humor', 'distraction'], {
        responseKind: 'humor',
        previousTitles: ['Подурачиться'],
      }),
    ],
  },
  {
    value: 'Тревожно',
    label: 'Мне тревожно',
    emoji: '😟',
    maxEnergy: 1,
    homeOnly: true,
    gentle: true,
    prefer: ['listening', 'presence', 'help'],
    needs: [
      need('listen', 'Выслушай меня', 'message-circle', ['listening'], { responseKind: 'listening' }),
      need('solve', 'Помоги разобраться', 'compass', ['problem-solving', 'help'], { responseKind: 'solve' }),
      need('quiet', 'Побудь со мной молча', 'moon', ['presence', 'rest'], { responseKind: 'silent' }),
      need('space', 'Хочу побыть в одиночестве', 'moon', [], { mode: 'space', responseKind: 'space' }),
    ],
  },
  {
    value: 'На подъёме',
    label: 'Я на подъёме',
    emoji: '😎',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: [],
    needs: [
      need('listen', 'Раздели мой кайф', 'message-circle', ['listening', 'presence'], {
        responseKind: 'listening',
      }),
      need('out', 'Погнали куда-нибудь', 'compass', ['outdoors', 'novelty'], { responseKind: 'outing' }),
      need('play', 'Давай подурачимся', 'smile', ['humor', 'distraction'], { responseKind: 'humor' }),
      need('novelty', 'Давай что-то новое', 'zap', ['novelty', 'surprise'], { responseKind: 'surprise' }),
    ],
  },
  {
    value: 'Норм',
    label: 'Я в порядке',
    emoji: '🙂',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: [],
    needs: [],
  },
];

/** The moods of the first version, before those of `legacyMoodRules`. */
export const oldMoodRules: readonly MoodRule[] = [
  {
    value: 'На нуле',
    label: 'Я на нуле',
    emoji: '🫠',
    maxEnergy: 1,
    homeOnly: true,
    gentle: false,
    prefer: ['rest', 'presence', 'help', 'words'],
    needs: [
      need('space', 'Хочу побыть в одиночестве', 'moon', [], {
        mode: 'space',
        previousTitles: ['Побыть одному'],
      }),
      need('rest', 'Хочу полежать вместе', 'coffee', ['rest', 'presence'], {
        previousTitles: ['Полежать вместе'],
      }),
      need('help', 'Помоги с делами', 'check-square', ['help']),
      need('words', 'Напиши что-нибудь тёплое', 'message-circle', ['words']),
    ],
  },
  {
    value: 'Хочу нежности',
    label: 'Хочу обниматься',
    emoji: '🤗',
    maxEnergy: 2,
    homeOnly: false,
    gentle: true,
    prefer: ['hugs', 'kisses', 'massage', 'words', 'presence', 'touch'],
    needs: [
      need('hugs', 'Обними меня', 'heart', ['hugs'], { previousTitles: ['Обнимашки'] }),
      need('kisses', 'Поцелуй меня', 'heart', ['kisses'], { previousTitles: ['Поцелуи'] }),
      need('massage', 'Сделай мне массаж', 'sun', ['massage'], { previousTitles: ['Массаж'] }),
      need('words', 'Скажи что-нибудь тёплое', 'message-circle', ['words'], {
        previousTitles: ['Тёплые слова'],
      }),
    ],
  },
  {
    value: 'Хочу секса',
    label: 'Хочу секса',
    emoji: '🫦',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: ['flirt', 'touch', 'fantasies', 'novelty'],
    needs: [
      need('flirt', 'Подразни меня', 'zap', ['flirt']),
      need('touch', 'Прикоснись ко мне', 'heart', ['touch'], { previousTitles: ['Прикосновения'] }),
      need('fantasies', 'Давай поговорим о фантазиях', 'message-circle', ['fantasies'], {
        previousTitles: ['Поговорить о фантазиях'],
      }),
      need('novelty', 'Давай попробуем новое', 'compass', ['novelty'], {
        previousTitles: ['Попробовать новое'],
      }),
    ],
  },
  {
    value: 'Грустно',
    label: 'Мне грустно',
    emoji: '🥺',
    maxEnergy: 1,
    homeOnly: true,
    gentle: true,
    prefer: ['listening', 'presence', 'words'],
    needs: [
      need('listen', 'Выслушай меня', 'message-circle', ['listening']),
      need('presence', 'Побудь рядом', 'heart', ['presence', 'rest']),
      need('distract', 'Отвлеки меня', 'smile', ['distraction', 'humor'], {
        maxEnergy: 2,
        homeOnly: false,
        gentle: false,
      }),
      need('space', 'Хочу побыть в одиночестве', 'moon', [], {
        mode: 'space',
        previousTitles: ['Хочу побыть один'],
      }),
    ],
  },
  {
    value: 'Всё бесит',
    label: 'Всё бесит',
    emoji: '😤',
    maxEnergy: 1,
    homeOnly: true,
    gentle: true,
    prefer: ['listening', 'presence'],
    needs: [
      need('space', 'Дай мне остыть', 'moon', [], { mode: 'space', previousTitles: ['Дай остыть'] }),
      need('listen', 'Выслушай без советов', 'message-circle', ['listening']),
      need('solve', 'Помоги разобраться', 'compass', ['problem-solving', 'help'], { maxEnergy: 2 }),
      need('out', 'Давай сменим обстановку', 'map-pin', ['outdoors', 'distraction'], {
        maxEnergy: 2,
        homeOnly: false,
        gentle: false,
      }),
    ],
  },
  {
    value: 'Хочу приключений',
    label: 'Хочу приключения',
    emoji: '✨',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: ['novelty', 'humor', 'outdoors', 'surprise'],
    needs: [
      need('out', 'Давай куда-нибудь выберемся', 'compass', ['outdoors'], {
        previousTitles: ['Куда-нибудь выбраться'],
      }),
      need('surprise', 'Удиви меня', 'gift', ['surprise', 'novelty']),
      need('novelty', 'Давай попробуем новое', 'sun', ['novelty'], { previousTitles: ['Попробовать новое'] }),
      need('play', 'Давай подурачимся', 'smile', ['humor', 'distraction'], {
        previousTitles: ['Подурачиться'],
      }),
    ],
  },
  {
    value: 'Норм',
    label: 'Я норм',
    emoji: '🙂',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: [],
    needs: [],
  },
  {
    value: 'Скучаю',
    label: 'Скучаю по тебе',
    emoji: '🥹',
    maxEnergy: 2,
    homeOnly: false,
    gentle: true,
    prefer: ['presence', 'words'],
    needs: [
      need('call', 'Давай созвонимся', 'phone', ['presence', 'words'], { responseKind: 'call' }),
      need('words', 'Напиши мне', 'message-circle', ['words'], { responseKind: 'contact-text' }),
      need('voice', 'Пришли мне голосовое', 'mic', ['words'], { responseKind: 'contact-voice' }),
      need('out', 'Давай увидимся', 'calendar', ['presence', 'outdoors'], {
        maxEnergy: 2,
        homeOnly: false,
        responseKind: 'meeting',
      }),
    ],
  },
];

/** Needs that no `MoodRule` lists for their mood. Moods that were stored long ago may still have them. */
export const extraMoodNeeds: readonly (MoodNeed & { mood: MoodValue })[] = [
  {
    mood: 'На нуле',
    id: 'quiet',
    title: 'Давай проведём тихий вечер',
    icon: 'moon',
    intents: ['rest', 'presence'],
    previousTitles: ['Тихий вечер'],
    reply: 'Давай без суеты. Можно просто побыть рядом.',
  },
  {
    mood: 'Хочу приключений',
    id: 'home',
    title: 'Давай попробуем новое дома',
    icon: 'home',
    intents: ['novelty'],
    homeOnly: true,
    previousTitles: ['Новое дома'],
    reply: 'Давай попробуем что-нибудь новое дома.',
  },
];
