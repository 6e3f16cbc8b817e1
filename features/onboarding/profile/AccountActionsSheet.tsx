import { useRef } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import { accountActionConsequences, accountActionTexts, accountActionWord } from './accountActionTexts';
import { ProblemLine } from './ProblemLine';
import { type AccountActionFlow, type AccountActionWays, useAccountAction } from './useAccountAction';

type Props = AccountActionWays & { visible: boolean; owner: string; onClose: () => void };

/** Leaves the pair, or deletes the account. It begins at the menu whenever it opens, and when another user signs in. */
export function AccountActionsSheet(props: Props) {
  return props.visible && <OpenSheet key={props.owner} {...props} />;
}

function OpenSheet(props: Props) {
  const flow = useAccountAction(props);
  const { stage, action, busy, error } = flow;
  const sheet = useRef<SheetCloseHandle>(null);
  const titles = {
    menu: 'Действия с аккаунтом',
    consequences: accountActionTexts[action].question,
    word: 'Подтверди действие',
  };
  return (
    <Sheet
      visible
      title={titles[stage]}
      closeHandle={sheet}
      beforeClose={(proceed) => busy || proceed()}
      onClose={props.onClose}
    >
      {stage === 'menu' ? (
        <Menu flow={flow} />
      ) : (
        <View style={styles.column}>
          {stage === 'word' ? <Word flow={flow} /> : <Consequences flow={flow} />}
          <ProblemLine text={error} />
          <Button
            prominent
            variant="secondary"
            title="Отмена"
            disabled={busy}
            onPress={() => sheet.current?.dismiss()}
          />
        </View>
      )}
    </Sheet>
  );
}

type StageProps = { flow: AccountActionFlow };

function Menu({ flow: { leaveOffered, choose } }: StageProps) {
  const { leave, delete: remove } = accountActionTexts;
  return (
    <>
      {leaveOffered && <Button title={leave.title} icon="log-out" onPress={() => choose('leave')} />}
      <Button title={remove.title} icon="trash-2" onPress={() => choose('delete')} />
    </>
  );
}

function Consequences({ flow: { action, plan, busy, choose, agree } }: StageProps) {
  if (busy) {
    return (
      <ActivityIndicator aria-label="Проверяем данные аккаунта" color={C.muted} style={styles.waiting} />
    );
  }
  if (!plan) return <Button prominent title="Повторить проверку" onPress={() => choose(action)} />;
  return (
    <>
      {accountActionConsequences(action, plan).map((line) => (
        <Txt key={line} size={15}>
          {line}
        </Txt>
      ))}
      <Button prominent title="Продолжить" onPress={agree} style={styles.onward} />
    </>
  );
}

function Word({ flow: { action, typed, confirmed, busy, type, submit } }: StageProps) {
  const { title, purpose, running } = accountActionTexts[action];
  const word = accountActionWord(action);
  return (
    <>
      <Txt size={15}>
        Чтобы {purpose}, введи слово{' '}
        <Txt size={15} weight="semi">
          «{word}»
        </Txt>
        .
      </Txt>
      <GlassInput
        aria-label={`Введи слово ${word}`}
        placeholder={word}
        value={typed}
        onChangeText={type}
        readOnly={busy}
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        enterKeyHint="done"
        onSubmitEditing={submit}
        style={inputStyle}
      />
      <Button
        prominent
        title={busy ? running : title}
        disabled={busy || !confirmed}
        onPress={submit}
        style={styles.onward}
      />
    </>
  );
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  waiting: { paddingVertical: 40 },
  onward: { marginTop: 8 },
});
