import type { View } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { MaterialReference, MoodValue } from '@/domain/records/moods';
import type { DayStamp } from '@/domain/records/pairState';

/** What a message can open outside the dialogue. The shell, which holds all pages, opens it. */
export type ShellRoutes = {
  onOpenEvent(message: ChatMessage): void;
  onTask(day: DayStamp): void;
  onGame(gameId: string): void;
  onDate(dateId: string): void;
  onOpenMaterial(material: MaterialReference): void;
};

/** What a message can open or do. This object never changes, so it never makes React draw a message again. */
export type MessageRoutes = Omit<ShellRoutes, 'onOpenMaterial'> & {
  moodRoutes: Pick<ShellRoutes, 'onOpenMaterial'>;
  /** Opens what the message is about, such as a question, a wish, a note or a plan. */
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
  /** Tells in which view a message's photo is drawn, so that the photo viewer can open out of that place. */
  showPhotoIn(id: string, view: View | null): void;
};
