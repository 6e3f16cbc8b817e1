/*
 * Shows a date as a card, with a button that opens its article on top. The text on the card is the
 * preview text, else the article's intro, else the prompt; an empty string counts as given, since
 * `??` passes over only null and undefined.
 */
import type { CatalogueCollection, IndexedMaterial } from '@/domain/catalogue/types';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { activityPreviewCopy } from '@/features/activities/deck/activityPreviewCopy';
import { usePlace } from '@/platform/views/coveringWindows';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { DateArticleScreen } from './DateArticleScreen';

type Props = { material: IndexedMaterial; collection?: CatalogueCollection; active?: boolean };

/** The card of a date in the activity browser, with a button that opens the article about it. */
export function DateActivityPreview({ material, collection, active = true }: Props) {
  const [reading, setReading] = usePlace(`reading ${material.id}`, false);
  // Closes the article once the card is no longer the active one. Setting this during the render
  // doesn't loop, because with `reading` false the condition no longer holds.
  if (reading && !active) setReading(false);
  return (
    <>
      <ActivityPromptCard
        kindLabel="Свидание"
        title={material.title}
        description={activityPreviewCopy(
          material.previewDescription ?? material.article?.intro ?? material.prompt,
        )}
        category={collection?.title}
      />
      <ActivityActions fullWidth order={-1}>
        <Button title="Открыть" onPress={() => setReading(true)} />
      </ActivityActions>
      {reading && (
        <DateArticleScreen
          independent
          material={material}
          format={collection?.formatLabel}
          onClose={() => setReading(false)}
        />
      )}
    </>
  );
}
