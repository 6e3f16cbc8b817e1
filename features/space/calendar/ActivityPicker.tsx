/*
 * Lists the activities that can be linked to a calendar entry, one category at a time. The
 * catalogue supplies the list, the chips choose the category, and a pressed card hands its
 * activity to the parent. The parent owns the category and decides what happens after a choice or
 * a step back.
 */
import { StyleSheet, View } from 'react-native';
import type { PlannedActivity } from '@/domain/records/calendar';
import { useCatalogue } from '@/host/state/useCatalogue';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Icon, iconName } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Chip } from '@/ui/kit/Chip';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { type ActivityCategory, activityCategories, linkableActivities } from './linkableActivities';

type Props = {
  /**
   * Passed on to `linkableActivities`, which builds the list from it; nothing is filtered by it
   * here.
   */
  adultAllowed: boolean;
  /**
   * Kept by the parent, so the chosen category can outlast this picker.
   */
  category: ActivityCategory;
  onCategory: (category: ActivityCategory) => void;
  /**
   * `Required` makes the caller's entry carry an id and a title of its own, even where a planned
   * activity may lack them.
   */
  onChoose: (activity: Required<Pick<PlannedActivity, 'kind' | 'id' | 'title'>>) => void;
  onBack: () => void;
};

export function ActivityPicker({ adultAllowed, category, onCategory, onChoose, onBack }: Props) {
  // Read during each render, before the category filter, so a changed `adultAllowed` takes effect
  // at once.
  const activities = useCatalogue().read(() => linkableActivities(adultAllowed));
  return (
    <View style={styles.picker}>
      <ActivityActions>
        <Button title="Назад" variant="secondary" onPress={onBack} />
      </ActivityActions>
      <Row style={styles.categories}>
        {activityCategories.map((one) => (
          <Chip key={one} title={one} selected={one === category} onPress={() => onCategory(one)} />
        ))}
      </Row>
      {activities
        .filter((activity) => activity.category === category)
        .map(({ id, title, detail, icon }) => (
          <Card key={id} onPress={() => onChoose({ kind: 'game', id, title })}>
            <Row style={styles.activity}>
              <Icon name={iconName(icon)} color={C.sageDark} />
              <Txt size={15} weight="medium" style={styles.title}>
                {title}
              </Txt>
              <Txt size={12} color={C.muted}>
                {detail}
              </Txt>
            </Row>
          </Card>
        ))}
    </View>
  );
}

const styles = StyleSheet.create({
  picker: { gap: 8 },
  categories: { flexWrap: 'wrap', gap: 6, marginVertical: 6 },
  activity: { gap: 12, padding: 16 },
  title: { flex: 1 },
});
