import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { invitationLink } from '@/cloud/client/invitations';
import { invitationLifetime, validInvitationCode } from '@/domain/pair/invitationCode';
import type { PairChoice, PairConnectionProps, PairScene } from '@/features/onboarding/contract/pageProps';
import { copyText } from '@/platform/outside/clipboard';
import { shareText } from '@/platform/outside/shareText';
import { useNow } from '@/platform/running/useNow';
import type { Inviter } from '@/store/functionContract';

export type Pairing = ReturnType<typeof usePairing>;

/** The state of the pairing screen, and all its actions. Only one action runs at a time. */
export function usePairing(props: PairConnectionProps) {
  const { pair, transport, initialPage, initialCode = '', followed } = props;
  const isStep = props.progress !== undefined;
  /** The scene in which a code is typed. */
  const codePage = isStep ? 'choose' : 'join';
  const [scene, setScene] = useState(() => firstScene(props));
  const [choice, setChoice] = useState<PairChoice | undefined>(
    props.initialChoice ?? (initialCode || initialPage === 'join' ? 'join' : undefined),
  );
  const [code, setCode] = useState(initialCode);
  const [inviter, setInviter] = useState<Inviter>();
  const [copied, setCopied] = useState(false);
  const [accepted, setAccepted] = useState(false);
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);
  const running = useRef(false);
  const now = useNow();

  const tellProgress = useEffectEvent((...progress: [PairScene, PairChoice | undefined, string]) =>
    props.onProgress?.(...progress),
  );
  useEffect(() => tellProgress(scene, choice, code), [scene, choice, code]);

  const connected = pair.status === 'connected';
  // The partner needn't be the inviter on the screen: somebody else may have accepted the person's own invitation.
  const partnerName = (connected ? pair.partnerName : inviter?.nickname) ?? props.partnerName;
  const leadsOn = connected || accepted || initialPage === 'connected';
  const goOn = useEffectEvent(() => props.onContinue());
  const wentOn = useRef(false);
  // The screen calls `onContinue` by itself only once. If it is still open after that, the person presses the button.
  useEffect(() => {
    if (!leadsOn || wentOn.current) return;
    wentOn.current = true;
    goOn();
  }, [leadsOn]);

  async function run(work: () => Promise<void>) {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    setError('');
    try {
      await work();
    } catch (failure) {
      const copying = failure instanceof Error && failure.message === 'COPY_FAILED';
      setError(
        copying
          ? 'Не удалось скопировать ссылку. Попробуй ещё раз.'
          : transport.error(failure) || 'Не получилось сохранить. Попробуй ещё раз.',
      );
    }
    running.current = false;
    setBusy(false);
  }

  function goTo(next: PairScene) {
    setError('');
    setScene(next);
  }

  /** Shows who has sent the invitation. To accept it, the person has to press another button. */
  async function meetInviter(wanted: string) {
    try {
      setInviter(await transport.preview(wanted));
    } catch (failure) {
      if (wanted === followed?.code && isRefused(failure)) {
        followed.drop();
        setCode('');
        setChoice(undefined);
      }
      throw failure;
    }
    setScene('preview');
  }

  const openFollowed = useEffectEvent((wanted: string) => {
    setChoice('join');
    setCode(wanted);
    void run(async () => {
      try {
        await meetInviter(wanted);
      } catch (failure) {
        setScene(codePage);
        throw failure;
      }
    });
  });
  const opened = useRef(0);
  const { code: link, times = 0 } = followed ?? {};
  useEffect(() => {
    // While another action is running, the invitation waits until that one ends.
    if (!link || busy || opened.current === times) return;
    opened.current = times;
    openFollowed(link);
  }, [link, times, busy]);

  return {
    isStep,
    scene,
    choice,
    code,
    partnerName,
    staysBehind: inviter?.staysBehind,
    isReunion: inviter?.isReunion,
    setsAside: pair.staysBehind,
    mayReturn: pair.mayReturn,
    copied,
    // If the two are connected, the request that seemed to fail has worked, and only the server's reply got lost.
    error: connected ? '' : error,
    busy,
    deferred: Boolean(transport.deferred),
    connected,
    invitation: pair.code,
    expired: pair.createdAt !== undefined && now - pair.createdAt > invitationLifetime,

    open: goTo,
    choose(next: PairChoice) {
      setError('');
      setChoice(next);
    },
    typeCode(text: string) {
      setError('');
      setCode(text);
    },
    tryAnotherCode() {
      followed?.drop();
      setChoice('join');
      goTo(codePage);
    },

    back() {
      if (running.current) return;
      const leaves = isStep
        ? scene === 'choose' || (scene === 'invite' && props.closeOnInviteBack)
        : scene !== 'preview';
      if (leaves) {
        setError('');
        props.onClose();
      } else {
        if (scene === 'preview') followed?.drop();
        goTo(codePage);
      }
    },

    invite: () =>
      run(async () => {
        await props.onChange(transport.deferred ? { status: 'solo' } : await transport.create());
        setCopied(false);
        setScene('invite');
      }),

    lookUp: () =>
      run(async () => {
        const wanted = transport.normalize(code);
        if (!validInvitationCode(wanted)) throw new Error('INVITATION_MALFORMED');
        if (transport.deferred) return props.onContinue();
        await meetInviter(wanted);
      }),

    accept: () =>
      run(async () => {
        await transport.accept(transport.normalize(code));
        await props.onChange({ status: 'connected', partnerName });
        setAccepted(true);
      }),

    share: (invitation: string) =>
      run(async () => {
        const link = invitationLink(invitation);
        const done = await shareText(`${props.name} приглашает тебя в «Kerno». ${link}\nКод: ${invitation}`);
        if (done === 'copied') setCopied(true);
      }),

    copyLink: (invitation: string) =>
      run(async () => {
        if (!(await copyText(invitationLink(invitation)))) throw new Error('COPY_FAILED');
        setCopied(true);
      }),
  };
}

const isRefused = (failure: unknown) => /^INVITATION_/.test((failure as Error)?.message);

function firstScene({ progress, initialPage, initialCode, pair }: PairConnectionProps): PairScene {
  if (progress === undefined) return initialCode ? 'join' : 'invite';
  // In the onboarding, the field for a code is in the scene "choose". With "connected", the screen leads on by itself,
  // so it doesn't matter which scene it shows.
  if (initialPage === 'join' || initialPage === 'connected') return 'choose';
  return initialPage ?? (pair.status === 'waiting' ? 'invite' : 'choose');
}
