import { useEffect, useRef, useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { cloudCall } from '@/cloud/deviceCloud';
import { keyboard } from '@/platform/keyboard';
import { useLatest } from '@/platform/useLatest';
import type { FeedbackSource } from './feedbackSource';

type Options = {
  /** Every activity and person has a comment of their own. */
  commentKey: string;
  materialTitle: string;
  source: FeedbackSource;
  onSent: () => void;
};

export type Feedback = ReturnType<typeof useFeedback>;

/** Comments on activities, and their way to us. What has been typed lasts as long as the frame. */
export function useFeedback({ commentKey, materialTitle, source, onSent }: Options) {
  const userId = useAccount().session?.user.id;
  const latest = useLatest(() => ({ userId, onSent }));
  const [comments, setComments] = useState<Record<string, string>>({});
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

  const comment = comments[commentKey] ?? '';
  const setComment = (text: string) => setComments((before) => ({ ...before, [commentKey]: text }));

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
    if (!mounted.current || latest().userId !== userId) return;
    if (!saved) {
      setError('Не удалось отправить отзыв. Попробуй ещё раз.');
      return;
    }
    keyboard.dismiss();
    setComment('');
    latest().onSent();
  };

  const sending = sender !== undefined && sender === userId;
  return { comment, setComment, sending, error, clearError: () => setError(''), send };
}

async function deliver(feedback: FeedbackSource & { materialTitle: string; text: string }, userId: string) {
  const reply = await cloudCall('feedback', feedback, userId);
  if (reply.ok !== true) throw new Error('FEEDBACK_NOT_SAVED');
}
