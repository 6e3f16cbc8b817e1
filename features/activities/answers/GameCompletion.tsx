import type { MomentSource } from '@/domain/records/moments';
import { SaveMomentButton } from '@/features/space/moments/SaveMomentButton';
import { ActivityCompletion, type ActivityCompletionProps } from './ActivityCompletion';

type Props = Omit<ActivityCompletionProps, 'outcome' | 'showBalance'> & {
  title?: string;
  summary: string;
  /** What the moment is about, should the two save one. */
  source: MomentSource;
};

export function GameCompletion({ title = 'Игра завершена', summary, source, actions, ...rest }: Props) {
  return (
    <ActivityCompletion
      {...rest}
      outcome={{ title, summary }}
      showBalance={typeof rest.points === 'number'}
      actions={
        <>
          {actions}
          <SaveMomentButton source={source} />
        </>
      }
    />
  );
}
