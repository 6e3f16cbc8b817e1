/*
 * Draws the middle part of the pairing screen from `pairing`, without any state of its own. A
 * finished connection takes precedence over the scene, and otherwise the scene decides what is
 * shown. Buttons and fields call back into `pairing`, whose new values then lead to the next
 * drawing. Errors come below the content, whatever it is.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { OnboardingButton } from '@/features/onboarding/pages/OnboardingButton';
import { OnboardingChoice } from '@/features/onboarding/pages/OnboardingChoice';
import { HeartPicture } from '@/features/onboarding/signIn/HeartPicture';
import { Icon } from '@/ui/icons/Icon';
import { Avatar } from '@/ui/kit/Avatar';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { InvitationField } from './InvitationField';
import { PairTabs } from './PairTabs';
import type { Pairing } from './usePairing';

type Props = { pairing: Pairing };

/**
 * The tabs disappear in three cases: when the screen is a step, where `Choices` asks the same
 * question, once the two are connected, and during a preview, which is left by accepting or going
 * back. `error` is tested with a ternary because an `&&` would put an empty string straight into
 * the View, and React Native wants text inside a text element.
 */
export function PairBody({ pairing, problem }: Props & { problem?: ReactNode }) {
  return (
    <View style={styles.body}>
      {!pairing.isStep && !pairing.connected && pairing.scene !== 'preview' && <PairTabs pairing={pairing} />}
      <Content pairing={pairing} />
      {pairing.error ? (
        <Txt role="alert" size={12} color={C.ember}>
          {pairing.error}
        </Txt>
      ) : null}
      {problem}
    </View>
  );
}

function Content({ pairing }: Props) {
  // Once the two are connected, `usePairing` leaves this screen by itself. Until it has closed, it shows the partner.
  if (pairing.connected) return <Person caption="С тобой теперь" name={pairing.partnerName} />;
  // Each scene needs its own case. Without one the function returns undefined, and the middle of
  // the screen stays empty.
  switch (pairing.scene) {
    case 'choose':
      return <Choices pairing={pairing} />;
    // The order matters: a deferred transport has no code to show yet, so the promise of one comes
    // first. After that, a code is shown with its note, if something is set aside, and the picture
    // fills the place while there is no code.
    case 'invite':
      if (pairing.deferred) return <Promised />;
      return pairing.invitation ? (
        <>
          <Invitation pairing={pairing} code={pairing.invitation} />
          {pairing.setsAside && (
            <Note text={asideTexts[pairing.setsAside] + (pairing.mayReturn ? RETURN : '')} />
          )}
        </>
      ) : (
        <HeartPicture pose="flirt" />
      );
    case 'join':
      return <InvitationField pairing={pairing} />;
    // The notes depend on each other. A reunion brings the common history back, so the advice
    // about the first day is left out. For a new partner with `staysBehind: 'history'`, the text
    // about the past pair comes first and `TRIAL` after it.
    case 'preview':
      return (
        <>
          <Person caption="Тебя приглашает" name={pairing.partnerName} />
          {pairing.isReunion && <Note text={REUNION} />}
          {pairing.staysBehind && <Note text={behindTexts[pairing.staysBehind]} />}
          {!pairing.isReunion && <Note text={TRIAL} />}
        </>
      );
  }
}

const Note = ({ text }: { text: string }) => (
  <Txt size={14} color={C.muted} style={styles.name}>
    {text}
  </Txt>
);

const REUNION = 'Вы уже были парой. Ваша общая история вернётся к вам двоим.';

/**
 * Begins with a space because it is joined to the end of one of the `asideTexts` within the same
 * note.
 */
const RETURN = ' А с прежним партнёром вы продолжите с того же места.';

const TRIAL =
  'Если это не тот человек, просто покинь пару в первый день: пока хотя бы один из вас здесь ничего не написал и не сделал, у каждого останется своё.';

/**
 * The keys are the values that `staysBehind` and `setsAside` may have, so a new value needs a text
 * in both lists. This list must stay above `asideTexts`, which reads it while the module loads.
 */
const behindTexts = {
  talk: 'Твои заметки, желания, моменты, планы и «Мои тонкости» перейдут в вашу пару. Сообщения и другие ответы, написанные в одиночку, останутся отдельно.',
  history:
    'Всё, что было у тебя в прошлой паре, кроме личных записей, останется отдельно и вернётся, если ты потом покинешь пару.',
};

/**
 * Tells the person who sends an invitation what will happen to their earlier messages and notes. `behindTexts` tells it
 * to the person who accepts one.
 */
const asideTexts = {
  talk: behindTexts.talk,
  history: `С новым партнёром вы начнёте с чистого листа. ${behindTexts.history}`,
};

/**
 * The field opens directly under the first choice, before the second, so the person can still
 * change their mind with the code in view. While `busy`, both choices are disabled and the field
 * is read-only.
 */
function Choices({ pairing }: Props) {
  const { choice, choose, busy } = pairing;
  return (
    <View role="radiogroup" style={styles.choices}>
      <OnboardingChoice
        title="Да, у меня есть пригласительный код"
        icon="link"
        selected={choice === 'join'}
        disabled={busy}
        onPress={() => choose('join')}
      />
      {choice === 'join' && <InvitationField pairing={pairing} />}
      <OnboardingChoice
        title="Нет, я отправлю приглашение"
        icon="user-plus"
        selected={choice === 'invite'}
        disabled={busy}
        onPress={() => choose('invite')}
      />
    </View>
  );
}

function Promised() {
  return (
    <Card style={styles.card}>
      <Txt>Приглашение будет готово после создания аккаунта.</Txt>
    </Card>
  );
}

/**
 * An expired code stays readable, but its caption and icon change and the button for copying goes
 * away, so that nobody sends a dead link from here. `code` is a prop of its own because `Content`
 * has already checked that there is one.
 */
function Invitation({ pairing, code }: Props & { code: string }) {
  const { expired, copied, busy, copyLink } = pairing;
  return (
    <Card style={[styles.card, styles.centred]}>
      <Row style={styles.caption}>
        <Icon name={expired ? 'clock' : 'link'} size={18} color={C.sageDark} />
        <Txt size={13} color={C.muted}>
          {expired ? 'Приглашение истекло' : 'Код приглашения'}
        </Txt>
      </Row>
      <Txt selectable size={30} weight="medium" maxFontSizeMultiplier={GROWTH.panel} style={styles.code}>
        {code}
      </Txt>
      {!expired && (
        <OnboardingButton
          variant="ghost"
          title={copied ? 'Ссылка скопирована' : 'Скопировать ссылку'}
          disabled={busy}
          onPress={() => copyLink(code)}
        />
      )}
    </Card>
  );
}

/**
 * Serves both the preview and the finished connection, which differ in the caption alone.
 */
function Person({ caption, name }: { caption: string; name: string }) {
  return (
    <Card style={[styles.card, styles.centred, styles.person]}>
      <Avatar name={name} size={80} />
      <Txt size={12} color={C.muted}>
        {caption}
      </Txt>
      <Txt size={28} weight="serif" style={styles.name}>
        {name}
      </Txt>
    </Card>
  );
}

/**
 * In `person`, the 30 above and below replace the 20 from `card`, while the sides keep their 20.
 * `name` also styles the notes, so a change to it affects them too.
 */
const styles = StyleSheet.create({
  body: { flexGrow: 1, gap: 16, marginTop: 26 },
  choices: { gap: 12 },
  card: { gap: 8, padding: 20 },
  centred: { alignItems: 'center' },
  caption: { gap: 8 },
  // `letterSpacing` also adds a gap after the last letter. The margin takes it back, so that the code is centred.
  code: { letterSpacing: 5, marginRight: -5, textAlign: 'center' },
  person: { paddingVertical: 30 },
  // Without `maxWidth` a long word would make the text wider than its card.
  name: { maxWidth: '100%', textAlign: 'center' },
});
