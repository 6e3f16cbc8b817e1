import { useAccount } from '@/cloud/account/useAccount';
import { memberName, otherPerson } from '@/domain/pair/persons';
import { useApp } from '@/store/storeContext';
import { QuietPage } from './QuietPage';

export function ActivitiesPage() {
  const { state } = useApp();
  const connected = useAccount().snapshot?.pair?.connected;
  const own = memberName(state);
  if (!connected) {
    return (
      <QuietPage
        pose="hand"
        title={own}
        line="Ждём твоего человека. Как только он войдёт по коду, здесь станет на одно имя больше."
      />
    );
  }
  return (
    <QuietPage
      pose="hug"
      title={`${own} и ${memberName(state, otherPerson(state.activePerson))}`}
      line="Вопросы и свидания для вас ещё собирают рюкзак. Пока можно просто обняться."
    />
  );
}

export function GamesPage() {
  return (
    <QuietPage
      pose="flirt"
      title="Кто ходит первым?"
      line="Договоритесь заранее: кубики уже греются в ладонях."
    />
  );
}

export function SpacePage() {
  return (
    <QuietPage
      pose="welcome"
      title="Наше"
      line="Полка для ваших записок, желаний и снимков. Её как раз прибивают, и вроде бы ровно."
    />
  );
}

export function DialoguePage() {
  return (
    <QuietPage
      pose="welcome"
      title="Только вы двое"
      line="Диалог ещё разувается в прихожей. Самое важное пока скажи вслух."
    />
  );
}
