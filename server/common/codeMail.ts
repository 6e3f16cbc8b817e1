export type CodePurpose = 'signup' | 'recovery' | 'email';

/**
 * The mail that brings somebody a code. A code that opens an existing account comes at the end: a locked phone shows
 * the subject and the first lines to whoever has it at hand, and anybody can ask for such a mail.
 */
export const codeMail = (purpose: CodePurpose, code: string) => {
  if (purpose === 'signup') {
    return {
      subject: `${code} – твой код для Kerno`,
      text: `Твой код: ${code}\n\nВведи его в приложении, чтобы подтвердить адрес и создать аккаунт. Он действует час.\n\nЕсли это не ты, просто удали письмо.`,
    };
  }
  const { subject, reason } = entries[purpose];
  return { subject, text: [reason, ...about, `Твой код: ${code}`].join('\n\n') };
};

const entries: Record<Exclude<CodePurpose, 'signup'>, { subject: string; reason: string }> = {
  recovery: {
    subject: 'Новый пароль для Kerno',
    reason:
      'Кто-то, скорее всего ты, хочет придумать новый пароль для твоего аккаунта в Kerno. Когда пароль сменится, на других устройствах нужно будет войти заново, а Telegram, если он был подключён, подключить ещё раз.',
  },
  email: {
    subject: 'Вход в Kerno',
    reason: 'Кто-то, скорее всего ты, хочет войти в твой аккаунт в Kerno.',
  },
};

const about = [
  'Если это ты, введи в приложении код из последней строки письма. Он действует час.',
  'Если это не ты, просто удали письмо: без кода ничего не изменится. Никому его не говори, даже если очень просят. С ним можно войти в твой аккаунт и прочитать всё, что в нём есть, и переписку, и личные заметки.',
];
