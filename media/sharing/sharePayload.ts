import type { ChatMessage } from '@/domain/records/dialogue';

/** What a screen hands to the share sheet. */
export type SharePayload = {
  title: string;
  /**
   * The text that is copied or goes to other applications. The message in the dialogue has it as well, unless `message`
   * brings a text of its own.
   */
  text: string;
  /** Whether the sheet warns that the content is personal. It can be sent even so. */
  private: boolean;
  /** Fields of the message that goes to the dialogue, in place of those that it would have otherwise. */
  message?: Partial<ChatMessage>;
};
