import { failureCode } from '@/cloud/client/sessionValidity';

export type ErrorContext = 'load' | 'signup' | 'login';

type Failure = { code: string; message: string; name: unknown; status: unknown; context: ErrorContext };
type Test = (failure: Failure) => boolean;

export const expiredSessionMessage = 'Срок входа истёк. Войди снова.';

const is =
  (...codes: string[]): Test =>
  ({ code }) =>
    codes.includes(code);
const has =
  (pattern: RegExp): Test =>
  ({ code, message }) =>
    pattern.test(code) || pattern.test(message);
const duringSignUp =
  (test: Test): Test =>
  (failure) =>
    failure.context === 'signup' && test(failure);

const mailFailed = has(
  /MAIL_FAILED|error sending (confirmation|recovery|magic link|email change) email|smtp|gomail|email delivery/i,
);
const tookTooLong: Test = (failure) =>
  failure.name === 'AbortError' ||
  has(/AUTH_TIMEOUT|REQUEST_TIMEOUT|AbortError|time ?out|timed ?out/i)(failure);
const offline: Test = (failure) =>
  has(/NETWORK_UNAVAILABLE|Failed to fetch|Network request failed|fetch failed|^Load failed$/i)(failure) ||
  (failure.name === 'AuthRetryableFetchError' && !failure.status);

/** The text for each kind of failure. Several tests may fit one failure: the first of them decides. */
const texts: [Test, string][] = [
  [
    has(
      /AUTH_SESSION_EXPIRED|refresh_token_not_found|refresh_token_already_used|invalid_refresh_token|session_not_found|session_expired/,
    ),
    expiredSessionMessage,
  ],
  [has(/user_banned/), 'Вход в этот аккаунт недоступен.'],
  [is('ACCOUNT_BLOCKED'), 'Вход в этот аккаунт недоступен.'],
  [is('ACCOUNT_CHANGED'), 'Открыт другой аккаунт Kerno. Начни подключение заново из своего аккаунта.'],
  [is('TELEGRAM_EXPIRED'), 'Подтверждение Telegram истекло. Начни заново.'],
  [
    is('TELEGRAM_ALREADY_LINKED'),
    'Этот Telegram уже связан с аккаунтом. Войди через него или сначала отвяжи в прежнем профиле.',
  ],
  [
    is('TELEGRAM_OTHER_LINKED'),
    'К твоему аккаунту уже подключён другой Telegram. Открой профиль заново и сначала отвяжи его.',
  ],
  [is('TELEGRAM_BOTH_LINKED'), 'Добавь бота в вашу группу. Партнёру достаточно нажать «Присоединиться».'],
  [
    is('TELEGRAM_ONLY_LOGIN'),
    'Telegram – единственный способ входа в этот аккаунт. Его пока нельзя отвязать.',
  ],
  [
    is('TELEGRAM_INVALID', 'TELEGRAM_NOT_A_MEMBER'),
    'Не удалось подтвердить Telegram. Начни подключение заново.',
  ],
  [is('TELEGRAM_UNAVAILABLE'), 'Подключение Telegram пока недоступно. Попробуй позже.'],
  [is('TELEGRAM_POPUP_BLOCKED'), 'Разреши всплывающее окно Telegram в браузере и попробуй ещё раз.'],
  [is('CLOUD_NOT_CONFIGURED'), 'Вход ещё не подключён. Локальные данные на месте.'],
  [
    has(/email.*not.*authorized|email.*address.*not.*allowed/is),
    'Для этого адреса доставка кодов пока не подключена.',
  ],
  [
    duringSignUp(mailFailed),
    'Не удалось отправить письмо подтверждения. Попробуй позже или выбери другой способ входа.',
  ],
  [mailFailed, 'Не удалось отправить письмо. Попробуй позже.'],
  [
    duringSignUp(is('unexpected_failure')),
    'Не удалось завершить регистрацию. Попробуй позже или выбери другой способ входа.',
  ],
  [
    (failure) => failure.status === 429 || has(/rate|too_many|too many/i)(failure),
    'Слишком много попыток. Попробуй чуть позже.',
  ],
  [is('INVITATION_OWN'), 'Это твоё приглашение. Отправь его партнёру.'],
  [has(/INVITATION_MALFORMED/), 'Это не похоже на код: в нём шесть латинских букв и цифр. Проверь его.'],
  [has(/INVITATION_UNAVAILABLE_UNKNOWN/), 'Такого приглашения нет. Проверь код или попроси новый.'],
  [has(/INVITATION_UNAVAILABLE/), 'Приглашение уже использовано или истекло. Попроси новую ссылку.'],
  [
    has(/PAIR_SYNC_PENDING/),
    'Дождись отправки изменений и повтори подключение. Данные останутся на устройстве.',
  ],
  [
    has(/ALREADY_IN_PAIR|PAIR_ALREADY_CONNECTED/),
    'Партнёр уже подключён. Одновременно можно подключить только одного партнёра.',
  ],
  [
    is('PAIR_FULL'),
    'Всё, что вы сохранили по отдельности, в одну пару не поместится. Удали лишние заметки и планы и попробуй ещё раз.',
  ],
  [is('PROFILE_REQUIRED'), 'Не удалось сохранить профиль перед приглашением. Попробуй ещё раз.'],
  [has(/invalid.*(credentials|login)/is), 'Email или пароль не подошли.'],
  [
    has(/user_already_exists|email_exists|already.*registered/is),
    'Этот email уже зарегистрирован. Войди в аккаунт.',
  ],
  [has(/email_not_confirmed|email not confirmed/i), 'Подтверди email, чтобы войти.'],
  [has(/weak_password|password.*(short|least)/is), 'Выбери другой пароль: этот слишком простой.'],
  [is('same_password'), 'Это твой нынешний пароль. С ним можно просто войти.'],
  [has(/password cannot be longer/i), 'Этот пароль слишком длинный. Придумай короче.'],
  [
    has(/email_address_invalid|invalid.*email|unable to validate email/is),
    'Проверь адрес электронной почты.',
  ],
  [has(/signup_disabled|signups? not allowed/i), 'Регистрация пока недоступна. Попробуй позже.'],
  [has(/otp_expired|otp_disabled|token.*expired/is), 'Код не подошёл или истёк. Запроси новый.'],
  [
    has(/PROVIDER_UNAVAILABLE|provider.*not.*enabled|unsupported.*provider/is),
    'Этот способ входа пока недоступен. Попробуй email.',
  ],
  [tookTooLong, 'Слишком долго нет ответа. Попробуй ещё раз.'],
  [offline, 'Нет связи. Проверь интернет и попробуй ещё раз.'],
  [
    has(/QuotaExceededError|OUTBOX_WRITE_FAILED|storage/i),
    'Не удалось сохранить данные в браузере. Попробуй ещё раз.',
  ],
];

const otherwise: Record<ErrorContext, string> = {
  load: 'Не удалось загрузить данные. Попробуй ещё раз.',
  signup: 'Не удалось создать аккаунт. Попробуй ещё раз.',
  login: 'Не удалось войти. Попробуй ещё раз.',
};

/**
 * The text that the person reads when something about their account fails. The error may come from the sign-in service,
 * with its lower-case codes and English messages, or from the application.
 */
export function accountError(error: unknown, context: ErrorContext = 'load'): string {
  const {
    message: said,
    name,
    status,
  } = (typeof error === 'object' && error ? error : {}) as Record<string, unknown>;
  // With status 402 the hosted service says that it isn't paid for, such as "exceed_storage_size_quota". That is for
  // its operator, and the person reads a general text.
  const message = typeof said === 'string' && status !== 402 ? said : '';
  const code = failureCode(error) || message;
  const failure: Failure = { code, message: message || code, name, status, context };
  return texts.find(([fits]) => fits(failure))?.[1] ?? otherwise[context] ?? otherwise.load;
}
