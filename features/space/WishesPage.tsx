/*
 * Lays out the wishes page, from the store's wishes to the gallery. The list is first narrowed to
 * one digest if `wishDay` is given, then passed through `collectEntries`, and the result goes to
 * the gallery with a label for the narrowed view. Opening, adding and lifting the limit are left
 * to the space machine.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { noonOfDay } from '@/domain/base/localTime';
import { calendarDateLabel } from '@/domain/calendar/calendarRules';
import { memberName } from '@/domain/pair/persons';
import type { WishDigest } from '@/domain/records/wishes';
import { collectEntries } from '@/domain/space/sharedRecords';
import { digestWishes } from '@/domain/space/wishes';
import { useToday } from '@/platform/running/useNow';
import { useApp } from '@/store/storeContext';
import { EmptyPage } from './page/EmptyPage';
import { usePageScroll } from './page/usePageScroll';
import type { SpaceMachine } from './spaceMachine';
import { WishBoard } from './wishes/board/WishBoard';
import { WishesGallery } from './wishes/WishesGallery';

/**
 * `galleryGeneration` is the key of the gallery: a new number mounts it afresh and drops the state
 * it held.
 */
type Props = { space: SpaceMachine; wishDay?: WishDigest; galleryGeneration: number };

/** The wish board, and below it the wishes: all of them, or those that one person has added on one day. */
export function WishesPage({ space, wishDay, galleryGeneration }: Props) {
  const { state } = useApp();
  const { activePerson, wishes: all } = state;
  const today = useToday();
  // Notes and memories are passed empty because just the wishes are wanted. The `flatMap` unwraps
  // each entry and at the same time narrows its type to a wish.
  const wishes = collectEntries({
    activePerson,
    wishes: wishDay ? digestWishes({ wishes: all }, wishDay) : all,
    notes: [],
    memories: [],
  }).flatMap((entry) => (entry.kind === 'wish' ? entry.value : []));
  // Shared by the board and the empty page, so both open the same editor.
  const add = () => space.openAdd('wish');
  const page = usePageScroll();
  return (
    <ScrollView {...page}>
      <WishBoard onAddWish={add} />
      <View style={styles.gallery}>
        <WishesGallery
          key={galleryGeneration}
          wishes={wishes}
          person={activePerson}
          onOpen={space.openWish}
          scopeLabel={
            wishDay &&
            `${memberName(state, wishDay.author)} · ${calendarDateLabel(wishDay.day, noonOfDay(today))}`
          }
          onClearScope={space.showAllWishes}
          empty={
            <EmptyPage
              title="Чего тебе хочется?"
              line="Вещь, место или впечатление – сохрани здесь."
              action="Добавить желание"
              onPress={add}
            />
          }
        />
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({ gallery: { marginTop: 12 } });
