import { countedNoun } from '@/domain/language/countedNoun';
import type { Gender } from '@/domain/language/wording';
import { displayPersonName } from '@/domain/pair/persons';
import type { PersonalCalendarEvent, SharedEvent } from '@/domain/records/calendar';

/**
 * What the application says in the dialogue and in push notices. A `name` is a display name. Texts with two
 * versions have one for the dialogue and one for the notice.
 */
export const voice = {
  // Moods
  moodSentences: new Map<string, string>([
    ['Норм', 'У меня всё в порядке.'],
    ['На подъёме', 'Я сейчас на подъёме!'],
    ['На нуле', 'Я сейчас совсем без сил.'],
    ['Грустно', 'Мне сейчас грустно.'],
    ['Тревожно', 'Мне сейчас тревожно.'],
    ['Всё бесит', 'Меня всё бесит.'],
  ]),
  moodNeedSentences: new Map<string, string>([
    ['support', 'Мне нужна твоя поддержка.'],
    ['warmth', 'Хочется немного нежности.'],
    ['talk', 'Хочу с тобой поговорить.'],
    ['play', 'Хочу с тобой подурачиться.'],
    ['novelty', 'Хочется чего-нибудь нового.'],
    ['flirt', 'Хочу с тобой пофлиртовать.'],
    ['space', 'Хочу немного побыть в одиночестве.'],
  ]),
  moodMessage: (emoji: string, label: string, detail?: string) =>
    detail ? `${emoji} ${label}, ${detail.charAt(0).toLowerCase()}${detail.slice(1)}` : `${emoji} ${label}`,
  moodOffer: (name: string) => ({
    chat: `${name}: предложение по вашему настрою.`,
    push: `${name} предлагает вариант на двоих. Открыть и ответить?`,
  }),
  moodReply: (name: string, response: string) => {
    if (response === 'accepted') return `${name}: предложение принято. Выполнение подтвердите после.`;
    if (response === 'declined')
      return `${name}: сегодня без этого. Можно откликнуться без новой активности.`;
    return `${name}: давай другой вариант.`;
  },
  moodConfirmed: (name: string, both: boolean) =>
    both
      ? {
          chat: 'Оба подтвердили совместное действие. Можно отметить, хочется ли повторить.',
          push: 'Вы оба подтвердили действие. Повторим или попробуем другое?',
        }
      : {
          chat: `${name}: участие подтверждено. Теперь ход партнёра.`,
          push: `${name}: участие подтверждено. А ты?`,
        },

  // Questions and tasks
  singleQuestionPrivacy: 'Ответы откроются, когда вы оба ответите',
  singleQuestionSkipped: 'Вопрос пропущен. Ответы остаются скрытыми.',
  waitingForAnswer: (name: string, gender?: Gender) => {
    const written = name.trim();
    if (!written || name === displayPersonName('')) return 'Ждём ответ партнёра';
    if (gender === 'female') return `${written} ещё не ответила`;
    if (gender === 'male') return `${written} ещё не ответил`;
    return `${written}: ответа пока нет`;
  },
  answersToOpen: 'Ответы откроются, когда дойдёт твой',
  answerToReveal: (name: string, gender?: Gender) => {
    const written = name.trim();
    if (!written) return 'Пара ответила, напиши свой ответ';
    if (gender === 'female') return `${written} дала ответ, напиши свой`;
    if (gender === 'male') return `${written} дал ответ, напиши свой`;
    return `${written}: ответ готов, напиши свой`;
  },
  /** @param done the label of the button that the partner has tapped, such as «Мы сделали» */
  deedToConfirm: (name: string, done: string) => `${name}: «${done}». Отметь и ты`,
  taskWaiting: (name: string) => `${name}: ответ на задание сохранён. Теперь твой ответ.`,
  taskAnswersReady: 'Оба ответили на задание — открыть ответы.',
  taskResult: 'Оба ответили на задание.',

  // Invitations
  invitation: (name: string, title: string, isDate: boolean) =>
    `${name} зовёт ${isDate ? 'на свидание' : 'в игру'} «${title}».`,
  /** The action follows, such as "открыть игру". */
  invitationLead: (name: string) => `${name} зовёт, `,
  invitationParticipation: (name: string) => ({
    chat: `${name}: участие подтверждено. Теперь подтверждение партнёра.`,
    push: `${name}: участие подтверждено. А ты?`,
  }),
  invitationAccepted: 'Приглашение принято.',
  invitationCompleted: 'Оба подтвердили — завершено.',

  // Plans and wishes
  /** @param moved whether the day or hour is another one, and not just the activity or how often it repeats */
  planChanged: (name: string, title: string, schedule: string, moved: boolean) =>
    `${name}: план «${title}» ${moved ? 'перенесён' : 'изменён'}. ${schedule}.`,
  planCancelled: (name: string, title: string) => `${name}: встреча «${title}» отменена.`,
  newWishesAction: 'Посмотрим?',
  newWishes: (name: string, count: number) => {
    const wishes =
      count === 1
        ? 'Новое желание'
        : `${count} ${countedNoun(count, 'новое желание', 'новых желания', 'новых желаний')}`;
    return `${wishes} от: ${name}.`;
  },
};

type Reminded = Pick<SharedEvent, 'title' | 'activity' | 'kind' | 'visibility'>;

const titleOf = ({ activity, title }: Reminded) => activity?.title || title;

/**
 * Whether the plan is for an activity that the application offers the two. Only then its reminder may be cheerful and
 * ask «Начнём?»: what people write down themselves may be an operation, a funeral or a birthday.
 */
const isOurs = ({ activity, kind, visibility }: Reminded) =>
  activity !== undefined && kind !== 'occasion' && visibility !== 'private';

/** @param late the reminder is delivered well after its time */
export function calendarReminder(
  event: Reminded & Partial<Pick<PersonalCalendarEvent, 'reminderLeadMinutes'>>,
  late = false,
): string {
  const title = titleOf(event);
  if (!isOurs(event) || Number(event.reminderLeadMinutes) > 0) return `Запланировано: «${title}».`;
  return `${late ? 'План ждёт вас' : 'Ваше время'}: «${title}». У рутины появились конкуренты — вы двое. Начнём?`;
}

/**
 * The reminder that a phone shows by itself. It was scheduled long before, and the partner may have moved or cancelled
 * the plan since. So the text may ask whether it still holds.
 *
 * @param when the plan takes place, if that isn't now
 * @param alone the reader has no partner
 */
export function plannedReminder(event: Reminded, when: string, alone: boolean): string {
  const subject = [`«${titleOf(event)}»`, when].filter(Boolean).join(', ');
  if (event.kind === 'occasion') return `${when ? 'Скоро' : 'Сегодня'}: ${subject}.`;
  if (alone || event.visibility === 'private') return `Запланировано: ${subject}.`;
  return `По плану ${subject}.${isOurs(event) ? ' Всё в силе?' : ''}`;
}
