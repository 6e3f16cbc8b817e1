/*
 * Lets one record, play, remove and send a voice answer, or pick a picture, without a server.
 * `useActivityMedia` hands over each result with its target: a recording becomes the draft, a
 * picked picture counts as sent at once. Sending copies the draft's value and leaves the draft in
 * place.
 */
import { useState } from 'react';
import { mediaAnswer } from '@/domain/activities/answers';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { ActivityVoiceControl } from '@/media/answers/ActivityVoiceControl';
import { useActivityMedia } from '@/media/answers/useActivityMedia';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Txt } from '@/ui/kit/Txt';

export default function Voice() {
  const [value, setValue] = useState('');
  const [sent, setSent] = useState('');
  const media = useActivityMedia(
    (to: 'draft' | 'sent', answer) => (to === 'draft' ? setValue : setSent)(answer),
    'card',
  );
  // Read from the value at each render, so it can't fall out of step with it. The time shown is
  // that of the recording first, then of the playback, then the draft's length, or 0 without a
  // draft.
  const draft = mediaAnswer(value);
  return (
    <Showcase>
      <ActivityVoiceControl
        recording={media.recording}
        playing={media.playing}
        busy={media.busy}
        hasDraft={Boolean(draft)}
        seconds={media.recording ? media.seconds : media.playing ? media.currentTime : (draft?.seconds ?? 0)}
        onRecord={() => media.record('draft')}
        onStop={media.stop}
        onPlay={() => media.play(draft?.uri ?? '')}
        onRemove={() => {
          setValue('');
          media.reset();
        }}
        onSend={() => setSent(value)}
        idleLeft={
          <ActivityCircleAction
            icon="image"
            label="Галерея"
            size={52}
            onPress={() => media.pick('sent', false)}
          />
        }
      />
      <Txt>{media.error}</Txt>
      {sent ? (
        <Exhibit name="ответ">
          <ActivityAnswer value={sent} circular={false} />
        </Exhibit>
      ) : null}
    </Showcase>
  );
}
