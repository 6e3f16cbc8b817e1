import { useState } from 'react';
import type { AuthPage } from '@/features/onboarding/contract/pageProps';
import { AuthScreens } from '@/features/onboarding/signIn/AuthScreens';

const asked = new URLSearchParams(location.search);

const pause = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

/**
 * Stands in for the server. What is typed chooses its answer: "wrong…" and "0…" are refused, and "slow…" is answered
 * after a minute.
 */
async function answer(typed: string, refusal: string) {
  await pause(typed.startsWith('slow') ? 60_000 : 600);
  if (/^(wrong|0)/.test(typed)) throw { code: refusal };
}

/** The sign-in pages. The address chooses the first one, as in `/?page=email&signup#signIn`. */
export default function SignIn() {
  const [login, setLogin] = useState(!asked.has('signup'));
  const [left, setLeft] = useState(0);
  const askForMail = async (email: string) => {
    await answer(email, 'over_email_send_rate_limit');
    return true;
  };
  return (
    <AuthScreens
      key={left}
      login={login}
      progress={login ? undefined : 7}
      initialPage={(asked.get('page') as AuthPage) ?? 'choice'}
      email={asked.get('email') ?? undefined}
      notice={asked.get('notice') ?? undefined}
      onBack={() => setLeft(left + 1)}
      onToggle={() => setLogin(!login)}
      onAuthenticate={async (_email, password) => {
        await answer(password, 'invalid_credentials');
        return login ? undefined : 'confirmation';
      }}
      onSocialAuthenticate={() => answer('', '')}
      onTelegramSession={() => answer('', '')}
      onConfirmEmail={(_email, code) => answer(code, 'otp_expired')}
      onResendEmail={askForMail}
      onRequestRecovery={askForMail}
      onResetPassword={(_email, code) => answer(code, 'otp_expired')}
    />
  );
}
