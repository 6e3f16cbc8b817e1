/*
 * Lays out one date from top to bottom: the cover, the title with duration and format, the intro,
 * what to prepare, the steps, and then the buttons. A material without an article still gets a
 * page: its intro comes from `dateGuide`, and the lists are left out. With a `sessionId`, the
 * buttons belong to that session. Without one, they invite to the date and, unless it is secret,
 * show the person's interest in it. The material's texts pass through `useGenderText` before they
 * are shown.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { activityDuration, dateGuide } from '@/domain/activities/catalogueDisplay';
import { twoDigits } from '@/domain/base/numbers';
import type { ArticleStep, IndexedMaterial } from '@/domain/catalogue/types';
import { useCatalogue } from '@/host/state/useCatalogue';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { useArticleLayout } from '@/ui/activity/useArticleLayout';
import { Button } from '@/ui/kit/Button';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { DateArticleCover } from './DateArticleCover';
import { DateSessionActions } from './DateSessionActions';
import { useDateInterest } from './useDateInterest';
import { wishArtwork } from './wishArtwork';

type Props = {
  material: IndexedMaterial;
  format?: string;
  /**
   * Its presence alone decides which buttons end the article. `DateSessionActions` then looks up
   * the session, and draws nothing if there is none with this id.
   */
  sessionId?: string;
  /**
   * Goes only to the session's buttons, so it has no effect without a `sessionId`.
   */
  active?: boolean;
  /** Leaves out the button that tells the partner about this date. */
  secret?: boolean;
  /** Called when the person wants to plan this date as a surprise. */
  onPlan: () => void;
};

/** Some dates were made from wish cards. The id of such a date is this prefix and the id of the card. */
const WISH_DATE = 'tabu-';

/** The article about a date, and below it the buttons to plan or to hold that date. */
export function DateArticle({ material, format, sessionId, active = true, secret, onPlan }: Props) {
  const { id, minutes, article } = material;
  const collection = useCatalogue().collection(material.collectionId);
  const worded = useGenderText();
  // Called for a secret date too, because a hook can't be skipped. `secret` only leaves out the
  // button that takes these props.
  const interest = useDateInterest(material);
  useArticleLayout();

  const title = worded(material.title);
  // If `minutes` is 0 or missing, a falsy entry is left here, and `filter(Boolean)` drops it
  // below, so neither a stray 0 nor a lone separator appears. A `format` from the caller goes
  // before the collection's label.
  const meta = [minutes && activityDuration(minutes), format ?? collection?.formatLabel];
  // The cover photo is the article's own, else the collection's, else `dinner`. A date made from a
  // wish card looks for that card's picture first: the id `tabu-abc` looks up
  // `wishArtwork['abc']`. If there is no such entry, `source` is undefined and the photo is shown.
  return (
    <View testID="date-article" style={styles.article}>
      <DateArticleCover
        title={title}
        image={article?.cover ?? collection?.cover?.photo ?? 'dinner'}
        source={id.startsWith(WISH_DATE) ? wishArtwork[id.slice(WISH_DATE.length)] : undefined}
      />
      <View style={styles.section}>
        <Txt role="heading" size={30} weight="serif" style={styles.title}>
          {title}
        </Txt>
        <Txt size={12} color={C.muted}>
          {meta.filter(Boolean).join(' · ')}
        </Txt>
        <Txt style={styles.prose}>{worded(article?.intro ?? dateGuide(material).description)}</Txt>
      </View>
      {article && article.preparation.length > 0 && (
        <View style={styles.section}>
          <Heading text="Что подготовить" />
          {article.preparation.map((line) => (
            <View key={line} style={styles.item}>
              <Txt aria-hidden weight="bold" color={C.orange} style={styles.prose}>
                ·
              </Txt>
              <Txt style={[styles.prose, styles.itemText]}>{worded(line)}</Txt>
            </View>
          ))}
        </View>
      )}
      {article?.steps.map((step, index) => (
        <Step key={step.title + step.action} number={index + 1} {...step} />
      ))}
      {sessionId ? (
        <DateSessionActions material={material} sessionId={sessionId} active={active} onPlan={onPlan} />
      ) : (
        <ActivityActions fullWidth>
          <View style={styles.actions}>
            {!secret && <Button variant="secondary" {...interest} />}
            <Button title="Пригласить на свидание" onPress={onPlan} />
          </View>
        </ActivityActions>
      )}
    </View>
  );
}

/**
 * An empty `explanation` has to end in `null`. With `&&`, the empty string itself would land in
 * the `View`, and React Native doesn't accept text outside a text component.
 */
function Step({ number, title, action, explanation, image }: ArticleStep & { number: number }) {
  const worded = useGenderText();
  return (
    <View style={styles.section}>
      <Txt size={12} weight="semi" color={C.orange} style={styles.number}>
        {twoDigits(number)}
      </Txt>
      <Heading text={worded(title)} />
      <Txt style={styles.prose}>{worded(action)}</Txt>
      {explanation ? (
        <Txt size={13} color={C.muted}>
          {worded(explanation)}
        </Txt>
      ) : null}
      {image && (
        <View accessible role="img" aria-label={`Иллюстрация к шагу ${number}`}>
          <Photo imageKey={image} style={styles.picture} />
        </View>
      )}
    </View>
  );
}

function Heading({ text }: { text: string }) {
  return (
    <Txt role="heading" size={22} weight="serif" style={styles.heading}>
      {text}
    </Txt>
  );
}

/**
 * The negative margin draws a step's number closer to its heading: of the section's gap of 8, only
 * 2 remain. `itemText` takes the rest of the row, so that a long line wraps beside its dot.
 */
const styles = StyleSheet.create({
  article: { gap: 28 },
  section: { gap: 8 },
  title: { lineHeight: 36 },
  heading: { lineHeight: 28 },
  number: { marginBottom: -6, letterSpacing: 1 },
  prose: { lineHeight: 22 },
  item: { flexDirection: 'row', gap: 10 },
  itemText: { flex: 1 },
  picture: { height: 186, marginTop: 8, borderRadius: 20 },
  actions: { gap: 8 },
});
