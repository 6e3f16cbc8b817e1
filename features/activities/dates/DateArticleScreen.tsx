import type { IndexedMaterial } from '@/domain/catalogue/types';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { usePlace } from '@/platform/views/coveringWindows';
import { DateArticle } from './DateArticle';
import { DateSurpriseForm } from './DateSurpriseForm';

type Props = {
  material: IndexedMaterial;
  /** Such as "Дома". That of the material's collection when left out. */
  format?: string;
  /** Of a date that is being held, or was. */
  sessionId?: string;
  /** With a frame of its own even inside a host that has one. */
  independent?: boolean;
  /** The person prepares it as a surprise, so nothing here may tell the partner of it. */
  secret?: boolean;
  onClose: () => void;
};

/** The screen of one date. Whether this person may see an adult one is the caller's to ask. */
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
      visible
      full
      activityChrome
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
