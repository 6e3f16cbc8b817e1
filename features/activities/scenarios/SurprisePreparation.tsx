/*
 * Gives the organiser a button that opens a sheet with a private draft, and renders nothing for
 * the other person. The text goes round in a circle: a change is dispatched as `QUESTION_DRAFT`,
 * and `useActivityDraft` reads it back under the same key. Closing the sheet therefore has nothing
 * left to submit.
 */
import { useRef } from 'react';
import { StyleSheet } from 'react-native';
import { sessionOrganizer } from '@/domain/activities/questionSteps';
import type { ScenarioSession } from '@/domain/records/sessions';
import { usePlace } from '@/platform/views/coveringWindows';
import { useActivityDraft, useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';

/** The organiser's own note for a surprise. It is a draft, and so never leaves the device. */
export function SurprisePreparation({ session }: { session: ScenarioSession }) {
  const { state, dispatch } = useApp();
  const person = state.activePerson;
  // For the session `s1` this is `preparation:s1`, so that two sessions don't share a note.
  const key = `preparation:${session.id}`;
  const note = useActivityDraft(key);
  const [open, setOpen] = usePlace(key, false);
  // «Готово» asks the sheet to dismiss itself through this handle, and `open` is reset in
  // `onClose`.
  const sheet = useRef<SheetCloseHandle>(null);
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // on every render, even if the active person changes.
  if (sessionOrganizer(session) !== person) return null;

  return (
    <>
      {!session.endedAt && (
        <ActivityActions fullWidth order={20}>
          <Button compact title="Мой черновик сюрприза" variant="ghost" onPress={() => setOpen(true)} />
        </ActivityActions>
      )}
      <Sheet visible={open} title="Подготовка сюрприза" closeHandle={sheet} onClose={() => setOpen(false)}>
        <Txt color={C.muted}>Видно только тебе. Отправь нужные детали на шаге раскрытия.</Txt>
        <GlassInput
          aria-label="Личный черновик сюрприза"
          placeholder="Задумка и детали до раскрытия…"
          multiline
          maxLength={3000}
          value={note}
          onChangeText={(text) => dispatch({ type: 'QUESTION_DRAFT', key, person, text })}
          style={[areaStyle, styles.note]}
        />
        <Button prominent title="Готово" onPress={() => sheet.current?.dismiss()} />
      </Sheet>
    </>
  );
}

const styles = StyleSheet.create({
  note: { marginVertical: 14 },
});
