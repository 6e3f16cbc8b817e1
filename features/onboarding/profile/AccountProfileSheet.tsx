import { useEffect, useRef, useState } from 'react';
import { type ScrollView, StyleSheet } from 'react-native';
import { accountError } from '@/cloud/account/accountErrors';
import { useAccount } from '@/cloud/account/useAccount';
import { renamedBirthday } from '@/domain/calendar/birthdayEvent';
import { NicknameForm } from '@/features/onboarding/pages/NicknameForm';
import { CloudPairSheet } from '@/features/onboarding/pairing/CloudPairSheet';
import { PairCalendarDates } from '@/features/space/calendar/PairCalendarDates';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { GROWTH } from '@/ui/tokens';
import { AccountActionsSheet } from './AccountActionsSheet';
import { ProblemLine } from './ProblemLine';
import { ProfileAdultContent } from './ProfileAdultContent';
import { ProfileAiData } from './ProfileAiData';
import { ProfileCouple } from './ProfileCouple';
import { ProfileNotifications } from './ProfileNotifications';
import { SignOutSheet } from './SignOutSheet';
import { TelegramSettings } from './TelegramSettings';
import { type TelegramConnection, useTelegramConnection } from './useTelegramConnection';

type Props = {
  visible: boolean;
  onClose: () => void;
  /** Opens the sheet scrolled to the button that links Telegram. */
  focusTelegram?: boolean;
};

/** The two partners and all settings. */
export function AccountProfileSheet({ visible, ...props }: Props) {
  const owner = useAccount().session?.user.id;
  // Kept while the sheet is closed, so that it opens with the last known status.
  const telegram = useTelegramConnection(owner);
  const { load } = telegram;
  useEffect(() => {
    if (visible && owner) void load();
  }, [visible, owner, load]);
  return visible && <OpenProfile {...props} telegram={telegram} />;
}

/** The sheets that open over the profile. */
type Above = 'actions' | 'data' | 'pair' | 'signOut';

/**
 * With `focusTelegram`, the profile opens scrolled to the Telegram button. The button then stands this far below the
 * top of the sheet, so that the header doesn't cover it.
 */
const ABOVE_TELEGRAM = 110;

function OpenProfile({
  onClose,
  focusTelegram = false,
  telegram,
}: Omit<Props, 'visible'> & { telegram: TelegramConnection }) {
  const { state, dispatch, toast } = useApp();
  const account = useAccount();
  const { profile, pair, invitation } = account.snapshot ?? {};
  const partner = pair?.partner;
  const [above, setAbove] = usePlace<Above | undefined>('profile', undefined);
  const { busy, error, setError, run } = useOneAtATime();
  const show = (sheet?: Above) => {
    // The error of one sheet says nothing about another one.
    setError('');
    setAbove(sheet);
  };
  const closeAbove = () => show(undefined);
  const dataSheet = useRef<SheetCloseHandle>(null);

  const scroll = useRef<ScrollView>(null);
  const [telegramTop, setTelegramTop] = useState<number>();
  useEffect(() => {
    if (!focusTelegram || telegramTop === undefined) return;
    scroll.current?.scrollTo({ y: Math.max(0, telegramTop - ABOVE_TELEGRAM), animated: false });
  }, [focusTelegram, telegramTop]);

  const save = (name: string, photo?: string) =>
    run(async () => {
      await account.saveProfile(name, photo);
      const event = renamedBirthday(state.sharedEvents, state.activePerson, name);
      if (event) dispatch({ type: 'EVENT_SAVE', event });
      dataSheet.current?.dismiss(() => toast('Профиль обновлён'));
    }, accountError);
  const signOut = () =>
    run(
      () => account.signOut().then(closeAbove),
      () => 'Не удалось выйти. Повтори попытку.',
    );

  const overlay = above && (
    <>
      <AccountActionsSheet
        visible={above === 'actions'}
        owner={account.session?.user.id ?? ''}
        canLeave={Boolean(pair?.connected || invitation)}
        preview={account.previewAccountAction}
        execute={account.executeAccountAction}
        onClose={closeAbove}
        onDone={onClose}
      />
      <Sheet full visible={above === 'data'} title="Мои данные" closeHandle={dataSheet} onClose={closeAbove}>
        <NicknameForm
          name={profile?.nickname ?? ''}
          photo={profile?.avatar ?? undefined}
          busy={busy}
          submitLabel="Сохранить"
          onError={setError}
          onSave={save}
        />
        <ProblemLine text={error} style={styles.problem} />
      </Sheet>
      <CloudPairSheet visible={above === 'pair'} onClose={closeAbove} />
      {above === 'signOut' && (
        <SignOutSheet busy={busy} error={error} onSignOut={signOut} onClose={closeAbove} />
      )}
    </>
  );
  return (
    <Sheet
      visible
      full
      name="Профиль"
      title={
        <Txt
          role="heading"
          size={23}
          weight="serif"
          lines={1}
          maxFontSizeMultiplier={GROWTH.bar}
          style={styles.title}
        >
          {[partner?.nickname, profile?.nickname].filter(Boolean).join(' + ')}
        </Txt>
      }
      headerRight={
        <CircleButton
          icon="more-horizontal"
          label="Действия с аккаунтом"
          background="transparent"
          onPress={() => show('actions')}
        />
      }
      scrollRef={scroll}
      overlay={overlay}
      onClose={onClose}
    >
      <ProfileCouple
        own={profile}
        partner={partner}
        togetherSince={state.togetherSince}
        onEdit={() => show('data')}
        onConnect={() => show('pair')}
      />
      <PairCalendarDates partnerConnected={Boolean(pair?.connected && partner)} />
      <ProfileAdultContent />
      <ProfileAiData />
      <ProfileNotifications />
      <TelegramSettings
        connection={telegram}
        highlight={focusTelegram}
        onLayout={({ nativeEvent }) => setTelegramTop(nativeEvent.layout.y)}
      />
      <Button
        variant="ghost"
        title="Выйти из аккаунта"
        disabled={busy}
        onPress={() => show('signOut')}
        style={styles.signOut}
      />
      <ProblemLine text={error} style={styles.problem} />
    </Sheet>
  );
}

/** Runs one action at a time, and ignores any other until it ends. Used to save the profile and to sign out. */
function useOneAtATime() {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const running = useRef(false);
  async function run(work: () => Promise<void>, problem: (failure: unknown) => string) {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    setError('');
    await work().catch((failure) => setError(problem(failure)));
    running.current = false;
    setBusy(false);
  }
  return { busy, error, setError, run };
}

const styles = StyleSheet.create({
  title: { flex: 1, minWidth: 0, textAlign: 'center' },
  signOut: { marginTop: 12 },
  problem: { marginTop: 12, textAlign: 'center' },
});
