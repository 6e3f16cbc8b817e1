import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { accountError, type ErrorContext } from '@/cloud/account/accountErrors';
import type { AuthPage, AuthScreensProps } from '@/features/onboarding/contract/pageProps';
import { useAuthStage } from '@/features/onboarding/pages/useAuthStage';
import { keyboard } from '@/platform/input/keyboard';
import {
  codeValid,
  emailValid,
  LONGEST_CODE,
  newPasswordValid,
  onboardingPasswordValid,
} from './credentials';
import { useCooldown } from './useCooldown';

type Mode = 'login' | 'signup';

/** The page to which the arrow leads back. From the page "choice" it leads out of these pages. */
const before: Partial<Record<AuthPage, AuthPage>> = {
  email: 'choice',
  recovery: 'email',
  'signup-code': 'email',
  'reset-password': 'recovery',
};

const RESEND_AFTER = 60_000;

export type AuthPages = ReturnType<typeof useAuthPages>;

/** What the person types on the sign-in pages, and all actions of these pages. Only one action runs at a time. */
export function useAuthPages(props: AuthScreensProps) {
  const { login, initialPage = 'choice' } = props;
  const [page, setPage] = useState(initialPage);
  const [email, setEmail] = useState(props.email ?? '');
  const [password, setPassword] = useState('');
  const [code, setCode] = useState('');
  const [error, setError] = useState('');
  const [info, setInfo] = useState('');
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const resending = useCooldown(RESEND_AFTER);
  /** False after a restart: the password that was typed at the sign-up isn't stored, so the page asks for one again. */
  const [passwordChosen, setPasswordChosen] = useState(false);

  const [mode, setMode] = useState(login);
  if (mode !== login) {
    setMode(login);
    setPage(initialPage);
    setPassword('');
    setError('');
  }

  const stage = useAuthStage<`${Mode}:${AuthPage}`>(
    `${login ? 'login' : 'signup'}:${page}`,
    page === 'email',
  );
  const [shownMode, shownPage] = stage.shown.split(':') as [Mode, AuthPage];

  const tellProgress = useEffectEvent((...progress: [AuthPage, string]) => props.onProgress?.(...progress));
  useEffect(() => tellProgress(page, email), [page, email]);

  const cancelRecovery = useEffectEvent(() => props.onCancelRecovery?.());
  useEffect(() => () => cancelRecovery(), []);

  async function run(work: () => Promise<void>, context?: ErrorContext) {
    if (running.current || stage.changing) return;
    running.current = true;
    setBusy(true);
    setError('');
    keyboard.dismiss();
    try {
      await work();
    } catch (failure) {
      setError(accountError(failure, context));
    }
    running.current = false;
    setBusy(false);
  }

  /** Runs an action that has to do with mailed codes. It removes what the page said about an earlier mail. */
  const runMail = (work: () => Promise<void>) =>
    run(() => {
      setInfo('');
      return work();
    });

  function goTo(next: AuthPage) {
    setError('');
    setPassword('');
    setCode('');
    setPage(next);
  }

  function requireAddress(): boolean {
    const valid = emailValid(email);
    if (!valid) setError('Проверь адрес электронной почты.');
    return valid;
  }

  const passwordFits = login ? onboardingPasswordValid(password) : newPasswordValid(password);
  const confirms = codeValid(code) && (passwordChosen || newPasswordValid(password));
  const context = login ? 'login' : 'signup';
  // While this is false, `run` ignores every press, so the buttons are disabled.
  const free = !busy && !stage.changing;

  return {
    shown: stage.shown,
    shownPage,
    shownLogin: shownMode === 'login',
    opacity: stage.opacity,
    changing: stage.changing,
    atRest: !stage.changing && shownPage === page,
    busy,

    email,
    password,
    code,
    error,
    info,
    resendIn: resending.seconds,
    canSignIn: free && Boolean(email.trim()) && passwordFits,
    canRequestRecovery: free && Boolean(email.trim()),
    passwordChosen,
    canConfirm: free && confirms,
    canReset: free && codeValid(code) && newPasswordValid(password),
    canResend: free && resending.seconds === 0,

    typeEmail(text: string) {
      setEmail(text);
      setError('');
    },
    typePassword(text: string) {
      setPassword(text);
      setError('');
    },
    typeCode(text: string) {
      setCode(text.replace(/\D/g, '').slice(0, LONGEST_CODE));
      setError('');
    },

    openEmail: () => goTo('email'),
    openRecovery: () => goTo('recovery'),

    back() {
      if (running.current) return;
      const previous = before[page];
      setInfo('');
      goTo(previous ?? page);
      props.onCancelRecovery?.();
      keyboard.dismiss();
      if (!previous) props.onBack();
    },

    signInWithGoogle: () =>
      run(async () => {
        if (!props.onSocialAuthenticate) throw new Error('PROVIDER_UNAVAILABLE');
        await props.onSocialAuthenticate('google');
      }, context),

    async signInWithEmail() {
      if (!requireAddress() || !passwordFits) return;
      const address = email.trim().toLowerCase();
      await run(async () => {
        if ((await props.onAuthenticate(address, password)) !== 'confirmation') return;
        resending.start();
        setPasswordChosen(true);
        goTo('signup-code');
      }, context);
    },

    async requestRecovery() {
      if (!requireAddress()) return;
      await runMail(async () => {
        await required(props.onRequestRecovery)(email);
        resending.start();
        goTo('reset-password');
      });
    },

    async confirmEmail() {
      if (!confirms) return;
      const typed = passwordChosen ? [] : [password];
      await runMail(() => required(props.onConfirmEmail)(email, code, ...typed));
    },

    async resetPassword() {
      if (!codeValid(code) || !newPasswordValid(password)) return;
      await runMail(async () => {
        await required(props.onResetPassword)(email, code, password);
        goTo('email');
        setInfo(
          'Пароль изменён. Войди с новым паролем. Если был подключён Telegram, подключи его ещё раз в профиле.',
        );
      });
    },

    resendCode: () =>
      runMail(async () => {
        const ask = required(page === 'signup-code' ? props.onResendEmail : props.onRequestRecovery);
        const sent = await ask(email);
        resending.start();
        setInfo(`${sent ? 'Новый код отправлен' : 'Код уже отправлен'}. Проверь почту.`);
      }),
  };
}

/** Throws if the action is missing. The person then reads that this way to sign in isn't available. */
function required<Action>(action: Action | undefined): Action {
  if (!action) throw new Error('PROVIDER_UNAVAILABLE');
  return action;
}
