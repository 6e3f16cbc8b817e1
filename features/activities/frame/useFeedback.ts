import { useEffect, useRef, useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { cloudCall } from '@/cloud/deviceCloud';
import { hashUnits } from '@/domain/base/hash';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { useApp, useDeviceValue } from '@/store/storeContext';
import type { FeedbackSource } from './feedbackSource';

type Options = {
  /** Differs for every activity and every person, so that each person's comment on each activity is kept apart. */
  commentKey: string;
  materialTitle: string;
  source: FeedbackSource;
  onSent: () => void;
};

export type Feedback = ReturnType<typeof useFeedback>;

/** Keeps and sends feedback on an activity. What has been typed stays on the device until it has been sent. */
export function useFeedback({ commentKey, materialTitle, source, onSent }: Options) {
  const userId = useAccount().session?.user.id;
  const latest = useLatest(() => ({ userId, onSent }));
  const { deviceValues } = useApp();
  // `commentKey` holds the whole text of the activity, so the draft is stored under its hash.
  const draft = `feedback:${hashUnits(commentKey).toString(36)}`;
  const [sender, setSender] = useState<string>();
  const [error, setError] = useState('');
  // A second press may come before the button has been drawn as disabled.
  const inFlight = useRef(false);
  const mounted = useRef(false);
  useEffect(() => {
    mounted.current = true;
    return () => {
      mounted.current = false;
    };
  }, []);

  const comment = useDeviceValue(deviceValues, draft) ?? '';
  const setComment = (text: string) => deviceValues.set(draft, text || null);

  const send = async () => {
    const text = comment.trim();
    if (inFlight.current || !userId || !text) return;
    inFlight.current = true;
    setSender(userId);
    setError('');
    const saved = await deliver({ materialTitle, text, ...source }, userId).then(
      () => true,
      () => false,
    );
    inFlight.current = false;
    setSender(undefined);
    if (saved) setComment('');
    if (!mounted.current || latest().userId !== userId) return;
    if (!saved) {
      setError('Не удалось отправить отзыв. Попробуй ещё раз.');
      return;
    }
    keyboard.dismiss();
    latest().onSent();
  };

  const sending = sender !== undefined && sender === userId;
  return { comment, setComment, sending, error, clearError: () => setError(''), send };
}

async function deliver(feedback: FeedbackSource & { materialTitle: string; text: string }, userId: string) {
  const reply = await cloudCall('feedback', feedback, userId);
  if (reply.ok !== true) throw new Error('FEEDBACK_NOT_SAVED');
}
