/*
 * Shows an invitation with its time and what to prepare, and offers to put it into a calendar. The
 * invitation is read from the state on each render, so one that is withdrawn while the sheet is
 * open gives way to a note. The calendar list and the article open as layers over the sheet, one
 * at a time. The date's title and its article appear only if the invitation leads to a material.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { DateSurprise } from '@/domain/records/dates';
import { useCatalogue } from '@/host/state/useCatalogue';
import {
  dateSurpriseByOwnClock,
  dateSurprisesFor,
  dateSurpriseTitle,
  dateSurpriseWhen,
} from '@/store/dates/dateSurprises';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { EmptyScreen } from '@/ui/kit/EmptyScreen';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import { addInvitationToCalendar, type CalendarTarget } from './addInvitationToCalendar';
import { DateArticleScreen } from './DateArticleScreen';

/** An invitation to a secret date. Only the person who has planned it sees which date it is. */
export function DateSurpriseDetails({ id, onClose }: { id: string; onClose: () => void }) {
  const { state } = useApp();
  // Looked up through the list for the active person, and not in the state directly, so what is
  // shown depends on who is looking. It is undefined if that list has no such id.
  const surprise = dateSurprisesFor(state, state.activePerson).find((each) => each.id === id);
  // Undefined without a surprise or a known material. The title of the date and the button to its
  // article depend on it, so they then stay away.
  const material = useCatalogue().material(surprise?.materialId);
  // One value for both layers, so the two can't be open at once. Undefined means that neither is.
  const [layer, setLayer] = useState<'calendars' | 'article'>();
  const closeLayer = () => setLayer(undefined);

  const byOwnClock = surprise && dateSurpriseByOwnClock(surprise);

  // Falsy both for a missing invitation and for a withdrawn one. Either way the footer goes, and
  // the note below tells the two cases apart.
  const stands = surprise && !surprise.withdrawn;
  const footer = stands && (
    <View style={styles.footer}>
      <Button title="Добавить в календарь" icon="calendar" onPress={() => setLayer('calendars')} />
      {material && (
        <Button title="Открыть своё свидание" variant="secondary" onPress={() => setLayer('article')} />
      )}
    </View>
  );
  // The calendar list also needs `stands`, so it goes away if the invitation is withdrawn while
  // the list is open. The article is opened with `secret`, which leaves out the button that would
  // tell the partner.
  return (
    <Sheet visible full title="Тайное свидание" footer={footer} onClose={onClose}>
      {stands ? (
        <View style={styles.invitation}>
          <Txt role="heading" size={27} weight="serif" style={styles.title}>
            {dateSurpriseTitle}
          </Txt>
          <Txt size={16} weight="semi" color={C.orange}>
            {dateSurpriseWhen(surprise)}
          </Txt>
          {byOwnClock && <Txt color={C.muted}>{byOwnClock}</Txt>}
          {surprise.preparation ? <Txt selectable>{surprise.preparation}</Txt> : null}
          {material && <Txt size={12} color={C.muted}>{`${material.title} · видно только тебе`}</Txt>}
        </View>
      ) : (
        <EmptyScreen note={surprise ? 'Приглашение отменено.' : 'Приглашение недоступно.'} />
      )}
      {layer === 'calendars' && stands && <Calendars surprise={surprise} onClose={closeLayer} />}
      {layer === 'article' && material && (
        <DateArticleScreen independent secret material={material} onClose={closeLayer} />
      )}
    </Sheet>
  );
}

/**
 * Each target with the title of its button, in the order in which they are shown.
 */
const calendars: [CalendarTarget, string][] = [
  ['google', 'Google Календарь'],
  ['outlook', 'Outlook'],
  ['file', 'Apple Calendar и другие (.ics)'],
];

function Calendars({ surprise, onClose }: { surprise: DateSurprise; onClose: () => void }) {
  const { toast } = useApp();
  const sheet = useRef<SheetCloseHandle>(null);
  // The sheet is dismissed only once the calendar has been opened or the file handed over. After a
  // failure it stays, so that the person can choose another target.
  const add = (target: CalendarTarget) =>
    addInvitationToCalendar(surprise, target).then(
      () => sheet.current?.dismiss(),
      () => toast('Не удалось открыть календарь. Попробуй другой вариант.'),
    );
  return (
    <Sheet visible title="Добавить в календарь" closeHandle={sheet} onClose={onClose}>
      {calendars.map(([target, title]) => (
        <Button key={target} title={title} variant="secondary" onPress={() => add(target)} />
      ))}
    </Sheet>
  );
}

const styles = StyleSheet.create({
  invitation: { gap: 14, paddingTop: 16 },
  title: { lineHeight: 34 },
  footer: { gap: 8 },
});
