import { accountError, type ErrorContext, expiredSessionMessage } from './accountErrors';

const defaults: Record<ErrorContext, string> = {
  load: 'Не удалось загрузить данные. Попробуй ещё раз.',
  signup: 'Не удалось создать аккаунт. Попробуй ещё раз.',
  login: 'Не удалось войти. Попробуй ещё раз.',
};
const tooMany = 'Слишком много попыток. Попробуй чуть позже.';
const offline = 'Нет связи. Проверь интернет и попробуй ещё раз.';
const tooLong = 'Слишком долго нет ответа. Попробуй ещё раз.';

test.each<[unknown, ErrorContext, string]>([
  [new Error('AUTH_SESSION_EXPIRED'), 'signup', expiredSessionMessage],
  [{ name: 'AuthSessionMissingError', message: 'Auth session missing!' }, 'load', expiredSessionMessage],
  [{ code: 'invalid_credentials', message: 'Invalid login' }, 'signup', 'Email или пароль не подошли.'],
  [{ code: 'unexpected_failure' }, 'login', defaults.login],
  [
    { code: 'unexpected_failure' },
    'signup',
    'Не удалось завершить регистрацию. Попробуй позже или выбери другой способ входа.',
  ],
  [
    new Error('MAIL_FAILED'),
    'signup',
    'Не удалось отправить письмо подтверждения. Попробуй позже или выбери другой способ входа.',
  ],
  [new Error('MAIL_FAILED'), 'load', 'Не удалось отправить письмо. Попробуй позже.'],
  [
    { code: 'validation_failed', message: 'Unable to validate email address: invalid format' },
    'signup',
    'Проверь адрес электронной почты.',
  ],
  [
    { code: 'validation_failed', message: 'Password cannot be longer than 72 characters' },
    'signup',
    'Этот пароль слишком длинный. Придумай короче.',
  ],
  // Several rules fit these, and the earlier one holds.
  [{ code: 'over_email_send_rate_limit', message: 'Too many' }, 'login', tooMany],
  [{ code: 'email_exists', status: 429 }, 'login', tooMany],
  [{ code: 'ACCOUNT_BLOCKED', status: 429 }, 'login', 'Вход в этот аккаунт недоступен.'],
  [new Error('Request timed out'), 'load', tooLong],
  [{ name: 'AbortError', code: 20, message: 'The operation was aborted' }, 'load', tooLong],
  [new Error('Load failed'), 'load', offline],
  [new Error('Load failed again'), 'load', defaults.load],
  [{ name: 'AuthRetryableFetchError', message: '{}', status: 0 }, 'load', offline],
  [{ name: 'AuthRetryableFetchError', message: '{}', status: 503 }, 'load', defaults.load],
  [new Error('OUTBOX_WRITE_FAILED'), 'load', 'Не удалось сохранить данные в браузере. Попробуй ещё раз.'],
  [{ message: 'Restricted: exceed_storage_size_quota', status: 402 }, 'login', defaults.login],
  [new Error('TELEGRAM_NOT_LINKED'), 'login', defaults.login],
  ['AUTH_SESSION_EXPIRED', 'signup', defaults.signup],
  [429, 'login', defaults.login],
  [null, 'load', defaults.load],
])('%j in %s', (error, context, text) => {
  expect(accountError(error, context)).toBe(text);
});
