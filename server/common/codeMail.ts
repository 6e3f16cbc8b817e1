export type CodePurpose = 'signup' | 'recovery' | 'email';

const reasons: Record<CodePurpose, string> = {
  signup: 'Введи его в приложении, чтобы подтвердить адрес и создать аккаунт.',
  recovery: 'Введи его в приложении и придумай новый пароль.',
  email: 'Введи его в приложении, чтобы войти.',
};

/** The mail that brings somebody a code. */
export const codeMail = (purpose: CodePurpose, code: string) => ({
  subject: `${code} – твой код для Kerno`,
  text: `Твой код: ${code}\n\n${reasons[purpose]} Он действует час.\n\nЕсли это не ты, просто удали письмо.`,
});
