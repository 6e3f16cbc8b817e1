import type { View } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { MaterialReference, MoodValue } from '@/domain/records/moods';
import type { DayStamp } from '@/domain/records/pairState';

/** Where the shell leads from a message. */
export type ShellRoutes = {
  onOpenEvent(message: ChatMessage): void;
  onTask(day: DayStamp): void;
  onGame(gameId: string): void;
  onDate(dateId: string): void;
  onOpenMaterial(material: MaterialReference): void;
};

/** All that a message can lead to. It stays one object, so no row is ever drawn again for its sake. */
export type MessageRoutes = Omit<ShellRoutes, 'onOpenMaterial'> & {
  moodRoutes: Pick<ShellRoutes, 'onOpenMaterial'>;
  /** Opens what a card or an entry stands for. */
  open(message: ChatMessage): void;
  openMenu(message: ChatMessage): void;
  replyTo(message: ChatMessage): void;
  jumpTo(id: string): void;
  chooseMood(seed?: MoodValue): void;
  openAttachment(message: ChatMessage): void;
  openPhoto(message: ChatMessage): void;
  openSharedNote(message: ChatMessage): void;
  invitePair(): void;
  /** A finger has come down on a message, or has left it. */
  touch(id: string, active: boolean): void;
  /** Where a message's photo is drawn, for the viewer to grow from. */
  showPhotoIn(id: string, view: View | null): void;
};
