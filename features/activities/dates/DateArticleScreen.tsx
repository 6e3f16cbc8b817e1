import type { IndexedMaterial } from '@/domain/catalogue/types';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { usePlace } from '@/platform/views/coveringWindows';
import { DateArticle } from './DateArticle';
import { DateSurpriseForm } from './DateSurpriseForm';

type Props = {
  material: IndexedMaterial;
  /** Where or how the date takes place, such as "Дома". If left out, it is taken from the material's collection. */
  format?: string;
  /** The session of a date that is being held, or has been. */
  sessionId?: string;
  /** Draws a frame of its own even where a component above has drawn one already. */
  independent?: boolean;
  /** The person prepares it as a surprise, so nothing here may tell the partner of it. */
  secret?: boolean;
  onClose: () => void;
};

/** The screen of one date. If it is for adults, the caller has to check first whether this person may see it. */
export function DateArticleScreen({
  material,
  format,
  sessionId,
  independent = false,
  secret,
  onClose,
}: Props) {
  const [planning, setPlanning] = usePlace(`surprise of ${material.id}`, false);
  return (
    <ActivitySheet
      independent={independent}
      materialTitle={material.title}
      materialText={material.prompt}
      favorite={{ kind: 'game', id: material.id }}
      onClose={onClose}
    >
      <DateArticle
        material={material}
        format={format}
        sessionId={sessionId}
        secret={secret}
        onPlan={() => setPlanning(true)}
      />
      {planning && <DateSurpriseForm material={material} onClose={() => setPlanning(false)} />}
    </ActivitySheet>
  );
}
