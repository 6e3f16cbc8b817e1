import type { ComponentProps } from 'react';
import type { MomentSource } from '@/domain/records/moments';
import { hasRubies } from '@/domain/rewards/rubies';
import { SaveMomentButton } from '@/features/space/moments/SaveMomentButton';
import { useApp } from '@/store/storeContext';
import { ActivityCompletion, type ActivityCompletionProps } from './ActivityCompletion';

type Props = Omit<ActivityCompletionProps, 'outcome' | 'showBalance' | 'pointsNote'> & {
  title?: string;
  summary: string;
  /** The game that was played, for the button that saves a moment of it. */
  source: MomentSource;
  /** Whether the game was the task of a day. Such a task has its own reward, so the note about games is left out. */
  isTask?: boolean;
} & Pick<ComponentProps<typeof SaveMomentButton>, 'onCapture'>;

export function GameCompletion(props: Props) {
  const { title = 'Игра завершена', summary, source, isTask, onCapture, actions, ...rest } = props;
  const { state } = useApp();
  return (
    <ActivityCompletion
      {...rest}
      outcome={{ title, summary }}
      showBalance={typeof rest.points === 'number'}
      pointsNote={hasRubies(state) && !isTask ? 'Рубины за игры приходят раз в день.' : undefined}
      actions={
        <>
          {actions}
          <SaveMomentButton source={source} onCapture={onCapture} />
        </>
      }
    />
  );
}
