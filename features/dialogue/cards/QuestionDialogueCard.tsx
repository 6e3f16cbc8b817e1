/*
 * Picks one of three cards for a question message. Without a view or a session it says that the
 * session is unavailable; a question that is ready becomes an AnswerBubble with the texts and
 * photos; everything else becomes a summary made by questionSummary. The view is derived from the
 * state and the message, and the session is then found by the id in that view.
 */
import { useContext, useState } from 'react';
import { TextGenderContext, useGenderText } from '@/cloud/account/useGenderText';
import { otherAnswerDay } from '@/domain/activities/answeredQuestions';
import {
  questionDialogueView,
  questionPhotoAnswers,
  sessionOrganizer,
} from '@/domain/activities/questionSteps';
import { createSteady } from '@/domain/base/sameContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import { CHAT_TEXT_SIZE, eventCardSurface } from '@/features/dialogue/bubbles/messageLook';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { AnswerBubble } from './AnswerBubble';
import { DialogueSummaryCard, type EventCardProps } from './DialogueSummaryCard';
import { questionSummary } from './questionSummary';

type Props = EventCardProps & { showTail?: boolean };

/** The card says what to do next. Once both have answered a question, it shows the partner's answer. */
export function QuestionDialogueCard({ showTail = true, ...props }: Props) {
  const { message, onMenu } = props;
  const { state } = useApp();
  const { partnerGender } = useContext(TextGenderContext);
  const forReader = useGenderText();
  // useState runs createSteady once, when the card mounts, so all later renders pass their answers
  // and photos through the same function. Both arrays are built anew in each render.
  const [steady] = useState(createSteady<{ answers: string[]; photos: string[] }>);
  const view = questionDialogueView(state, message);
  const session = state.scenarioSessions.find(({ id }) => id === view?.sessionId);
  if (!view || !session) {
    return (
      <Card style={eventCardSurface} onLongPress={onMenu} deferLongPress>
        <Txt size={CHAT_TEXT_SIZE}>Сессия недоступна.</Txt>
      </Card>
    );
  }

  const reader = state.activePerson;
  const other = otherPerson(reader);
  if (view.kind === 'question' && view.ready) {
    // On the screen each reader's own photo comes first.
    const bySlot = questionPhotoAnswers(state, message);
    // With photos [a, b] the reader 'me' gets [a, b] and the partner [b, a]. The copy matters, as
    // reverse changes an array in place.
    const { answers, photos } = steady({
      answers: view.content?.answers.map(({ text }) => text) ?? [],
      photos: reader === 'me' ? bySlot : [...bySlot].reverse(),
    });
    // In a one-way session both readers must see the same author. If 'me' organised it, 'me' gets
    // the reader and the partner gets the other person, which is 'me' both times. In other
    // sessions the author is the other person.
    const own = session.interaction === 'one-way' && sessionOrganizer(session) === reader;
    const author = own ? reader : other;
    return (
      <AnswerBubble
        {...props}
        question={view.title}
        answers={answers}
        photos={photos}
        card={session.cards.find(({ id }) => id === view.stepId)}
        author={author}
        day={session.endedAt ? otherAnswerDay(session, view.stepId, author, session.endedAt) : undefined}
        albumKey={JSON.stringify([reader, message.id, view.sessionId, view.stepId, photos])}
        showTail={showTail}
      />
    );
  }

  const content = questionSummary(view, {
    partnerName: memberName(state, other),
    partnerGender,
    session,
  });
  // The title comes last so that its worded form replaces the one in content.
  return <DialogueSummaryCard {...content} {...props} title={forReader(content.title)} />;
}
